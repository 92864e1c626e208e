// Draws splashes in the colours of a palette. `uBlocksize` is the size of a pixel, in texels of the picture.
#pragma once

#include "shaders/PaletteShader.h"

class PixelSplashShader final : public PaletteShader {
public:
    static const Class& classTable();
    void init();
};
