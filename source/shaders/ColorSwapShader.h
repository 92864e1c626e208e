// The shader of ColorSwap. Changes hue, saturation and brightness, and can draw a white outline around the
// picture.
#pragma once

#include "flixel/graphics/tile/FlxGraphicsShader.h"

class ColorSwapShader final : public FlxGraphicsShader {
public:
    static const Class& classTable();
    void init();
};
