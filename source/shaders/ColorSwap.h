// A colour-shifting shader, and its three values by name.
#pragma once

#include "shaders/ColorSwapShader.h"

class ColorSwap final : public Object {
public:
    static const Class& classTable();
    void init();

    Ref<ColorSwapShader> shader;
    double hue() const { return hue_; } // in turns
    double set_hue(double hue) { return set(0, hue_, hue); }
    double saturation() const { return saturation_; }
    double set_saturation(double saturation) { return set(1, saturation_, saturation); }
    double brightness() const { return brightness_; } // 1 doubles, -1 is black
    double set_brightness(double brightness) { return set(2, brightness_, brightness); }

private:
    double set(int index, double& member, double value);
    double hue_ = 0, saturation_ = 0, brightness_ = 0;
};
