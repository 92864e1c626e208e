// Backgrounds for texts and menus.
#pragma once

#include "flixel/FlxSprite.h"
#include "flixel/util/FlxColor.h"

// A box of one colour that stays in its place on the screen.
Ref<FlxSprite> makeBox(double x, double y, double width, double height, int color = FlxColor::BLACK,
                       double alpha = 1);
// A box that covers the whole screen.
Ref<FlxSprite> makeVeil(double alpha = 1);
// The background picture of menus, tinted with `color`, in the middle of the screen.
Ref<FlxSprite> makeBackdrop(int color = FlxColor::WHITE);
// A pale grid that moves slowly over the background.
Ref<FlxSprite> makeGrid();
