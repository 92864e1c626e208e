// Makes chequered grids of two colours.
#pragma once

#include "flixel/FlxSprite.h"

struct FlxGridOverlay {
    static const Class& classTable();
    // With `alternate`, every other row starts with the second colour.
    static Ref<BitmapData> createGrid(int cellWidth, int cellHeight, int width, int height, bool alternate,
                                      int color1, int color2);
    // Returns a sprite with such a grid. A width or height of -1 means the game's.
    static Ref<FlxSprite> create(int cellWidth = 10, int cellHeight = 10, int width = -1, int height = -1,
                                 bool alternate = true, int color1 = firstColor, int color2 = secondColor);
    // Returns such a sprite with the picture of `sprite` on top. A width or height of -1 means the picture's.
    static Ref<FlxSprite> overlay(Ref<FlxSprite> sprite, int cellWidth = 10, int cellHeight = 10,
                                  int width = -1, int height = -1, bool alternate = true,
                                  int color1 = firstColor, int color2 = secondColor);

private:
    static constexpr int firstColor = int(0xFFE7E6E6), secondColor = int(0xFFD9D5D5);
};
