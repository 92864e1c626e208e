// Sprites that go from colour to colour.
#pragma once

#include "core/core.h"

class FlxSprite;

struct FlxGradient {
    static const Class& classTable();

    // At 90 degrees the first colour is on top, at 0 on the left. In bands of `chunkSize` pixels; without
    // `interpolate` each colour stays as it is over its part.
    static Ref<FlxSprite> createGradientFlxSprite(int width, int height, const List<int>& colors,
                                                  int chunkSize = 1, double rotation = 90,
                                                  bool interpolate = true);
};
