// Paints splashes in the colours of a palette, in blocks of `uBlocksize` texels.
#pragma once

#include "shaders/PaletteShader.h"

class PixelSplashShader final : public PaletteShader {
public:
    static const Class& classTable();
    void init();
};
