#pragma once

// Registers the game's classes, so that scripts find them by name, and gives the settings their default
// values. Call this once at startup, after registerEngineClasses().
void registerGameClasses();
