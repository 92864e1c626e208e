#pragma once

#include "flixel/text/FlxText.h"

// A white text in the game's font that stays in its place on the screen. Width 0: as wide as the text. The
// outline is black, its width in pixels.
Ref<FlxText> makeLabel(double x, double y, double width, const std::string& text, int size,
                       TextAlign alignment = TextAlign::Left, double outline = 0);

// Shows a text at `size`, or smaller where its lines would be wider than `room`.
void fitText(FlxText& label, const std::string& text, int size, double room);
