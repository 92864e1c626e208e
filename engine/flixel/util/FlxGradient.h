// Pictures that pass from one colour to the next.
#pragma once

#include "flixel/FlxSprite.h"

struct FlxGradient {
    static const Class& classTable();
    // The first colour is on top at a rotation of 90 degrees, left at 0. Bands are `chunkSize` pixels wide;
    // without `interpolate` each colour is one band.
    static Ref<FlxSprite> createGradientFlxSprite(int width, int height, List<int> colors, int chunkSize = 1,
                                                  int rotation = 90, bool interpolate = true);
    static Ref<BitmapData> createGradientBitmapData(int width, int height, List<int> colors,
                                                    int chunkSize = 1, int rotation = 90,
                                                    bool interpolate = true);
};
