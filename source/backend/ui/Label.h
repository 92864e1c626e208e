#pragma once

#include "flixel/text/FlxText.h"

// Creates a white text in the game's font that stays in its place on the screen. With width 0, it is as wide
// as its text. `outline` is the width of the black outline in pixels.
Ref<FlxText> makeLabel(double x, double y, double width, const std::string& text, int size,
                       TextAlign alignment = TextAlign::Left, double outline = 0);

// Shows a text at `size`, or smaller if it would be wider than `room`.
void fitText(FlxText& label, const std::string& text, int size, double room);
