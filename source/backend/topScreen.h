#pragma once

#include "flixel/FlxState.h"

// Returns the screen that the player sees on top: the innermost open substate, or the current screen if no
// substate is open. Ignores a fade between screens.
Ref<FlxState> topScreen();
