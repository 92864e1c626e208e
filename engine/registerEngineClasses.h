#pragma once

// Registers all classes of the engine, so that scripts find them by name. Called once, when the game starts.
void registerEngineClasses();
