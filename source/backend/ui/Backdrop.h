// What lies behind texts and menus.
#pragma once

#include "flixel/FlxSprite.h"
#include "flixel/util/FlxColor.h"

// A box of one colour that stays in its place on the screen.
Ref<FlxSprite> makeBox(double x, double y, double width, double height, int color = FlxColor::BLACK,
                       double alpha = 1);
// One that covers the whole game.
Ref<FlxSprite> makeVeil(double alpha = 1);
// The picture behind all menus, tinted, in the middle of the screen.
Ref<FlxSprite> makeBackdrop(int color = FlxColor::WHITE);
// A pale grid that drifts over it.
Ref<FlxSprite> makeGrid();
