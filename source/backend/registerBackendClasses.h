#pragma once

// Registers the classes of this folder, so that scripts can use them by name. Also creates the settings with
// their defaults, and connects the UI widgets to the game's updates.
void registerBackendClasses();
