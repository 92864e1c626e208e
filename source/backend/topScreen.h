#pragma once

#include "flixel/FlxState.h"

// The screen that the player looks at: the innermost open one, the fade aside.
Ref<FlxState> topScreen();
