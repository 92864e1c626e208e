#pragma once

// Makes every class of the game known by name and gives the settings their first values. Called once, at the
// start, after registerEngineClasses().
void registerGameClasses();
