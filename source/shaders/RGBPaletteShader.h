// Draws notes and receptors in the colours of a palette.
#pragma once

#include "shaders/PaletteShader.h"

class RGBPaletteShader final : public PaletteShader {
public:
    static const Class& classTable();
    void init();
};
