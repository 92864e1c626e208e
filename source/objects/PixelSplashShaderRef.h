// A splash's own shader, which takes over the values of palettes.
#pragma once

#include "objects/PixelSplashShader.h"

class RGBPalette;

class PixelSplashShaderRef final : public Object {
public:
    static const Class& classTable();
    void init();

    Ref<PixelSplashShader> shader;
    bool enabled() const { return enabled_; }
    bool set_enabled(bool enabled);
    double pixelAmount() const { return pixelAmount_; } // a block's edge in texels
    double set_pixelAmount(double amount);

    // Without a palette the art stays as it is.
    void copyValues(const Ref<RGBPalette>& palette);
    void reset();

private:
    bool enabled_ = true;
    double pixelAmount_ = 1;
};
