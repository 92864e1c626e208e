// The shader of a single splash. Its colours are copied from a palette.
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
    double pixelAmount() const { return pixelAmount_; } // size of a pixel, in texels of the picture
    double set_pixelAmount(double amount);

    // If `palette` is null, the splash is shown in its original colours.
    void copyValues(const Ref<RGBPalette>& palette);
    void reset();

private:
    bool enabled_ = true;
    double pixelAmount_ = 1;
};
