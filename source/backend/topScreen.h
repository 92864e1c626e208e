#pragma once

#include "flixel/FlxState.h"

// The screen that the player sees on top: the innermost open substate. A fade between screens doesn't count.
Ref<FlxState> topScreen();
