// Base of the shaders that replace key colours: red areas of a picture become `r`, green areas `g` and blue
// areas `b`. `mult` is the strength: 0 to 1. These values are vertex attributes instead of uniforms, so that
// sprites with different palettes can be drawn in one call.
#pragma once

#include "flixel/graphics/tile/FlxGraphicsShader.h"

class PaletteShader : public FlxGraphicsShader {
public:
    // The values are lists of numbers, as for uniforms. `uBlocksize` is null except in PixelSplashShader.
    Ref<ShaderParameter> r, g, b, mult, uBlocksize;

    const std::array<float, 12>* vertexValues() override;

protected:
    // `fragment` is the main() of the fragment shader. It can read the values in `red`, `green` and `blue`.
    void init(const char* fragment);

private:
    std::array<float, 12> values_{};
};
