#pragma once

// Registers the engine's classes, so that scripts find them by name. Called once, when the game starts.
void registerEngineClasses();
