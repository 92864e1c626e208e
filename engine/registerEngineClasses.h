#pragma once

// Makes every class of the engine known by name. Called once, at the start.
void registerEngineClasses();
