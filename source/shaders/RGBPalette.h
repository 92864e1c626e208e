// Three colours that replace the key colours of a picture, and the shader that applies them. Sprites with the
// same colours can share a palette.
#pragma once

#include "shaders/RGBPaletteShader.h"

class RGBPalette final : public Object {
public:
    static const Class& classTable();
    void init();

    Ref<RGBPaletteShader> shader;
    // The colours that replace red, green and blue. Their alpha values are ignored.
    int r() const { return r_; }
    int set_r(int color);
    int g() const { return g_; }
    int set_g(int color);
    int b() const { return b_; }
    int set_b(int color);
    // The strength of the effect: 0 shows the original picture, 1 only the colours of the palette.
    double mult() const { return mult_; }
    double set_mult(double mult);

private:
    int r_ = 0, g_ = 0, b_ = 0;
    double mult_ = 1;
};
