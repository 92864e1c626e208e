// The three colours that take the place of an art's key colours, and the shader that does it. Shared by all
// who look alike.
#pragma once

#include "shaders/RGBPaletteShader.h"

class RGBPalette final : public Object {
public:
    static const Class& classTable();
    void init();

    Ref<RGBPaletteShader> shader;
    // In place of red, green and blue; the alpha byte doesn't matter.
    int r() const { return r_; }
    int set_r(int color);
    int g() const { return g_; }
    int set_g(int color);
    int b() const { return b_; }
    int set_b(int color);
    // 0, the untouched art, to 1.
    double mult() const { return mult_; }
    double set_mult(double mult);

private:
    int r_ = 0, g_ = 0, b_ = 0;
    double mult_ = 1;
};
