// A shader that replaces key colours: red areas become `r`, green ones `g`, blue ones `b`, as far as `mult`
// says. Its values travel with each picture, so that sprites with other palettes share a drawing call.
#pragma once

#include "flixel/graphics/tile/FlxGraphicsShader.h"

class PaletteShader : public FlxGraphicsShader {
public:
    // As uniforms: lists of numbers.
    Ref<ShaderParameter> r, g, b, mult, uBlocksize;

    const std::array<float, 12>* travelling() override;

protected:
    // The fragment's main(), which finds the values in `red`, `green` and `blue`.
    void init(const char* fragment);

private:
    std::array<float, 12> values_{};
};
