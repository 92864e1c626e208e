// Makes pictures with a gradient of colours.
#pragma once

#include "flixel/FlxSprite.h"

struct FlxGradient {
    static const Class& classTable();
    // The first colour is at the top with a rotation of 90 degrees, at the left with 0. The picture consists
    // of bands that are `chunkSize` pixels wide. Without `interpolate`, their colours don't blend into each
    // other.
    static Ref<FlxSprite> createGradientFlxSprite(int width, int height, List<int> colors, int chunkSize = 1,
                                                  int rotation = 90, bool interpolate = true);
    static Ref<BitmapData> createGradientBitmapData(int width, int height, List<int> colors,
                                                    int chunkSize = 1, int rotation = 90,
                                                    bool interpolate = true);
};
