// Changes the hue, saturation and brightness of a sprite. `shader` must be set as the sprite's shader.
#pragma once

#include "shaders/ColorSwapShader.h"

class ColorSwap final : public Object {
public:
    static const Class& classTable();
    void init();

    Ref<ColorSwapShader> shader;
    double hue() const { return hue_; } // added to the hue; 1 is a full turn
    double set_hue(double hue) { return set(0, hue_, hue); }
    double saturation() const { return saturation_; }
    double set_saturation(double saturation) { return set(1, saturation_, saturation); }
    double brightness() const { return brightness_; } // 0: unchanged, 1: twice as bright, -1: black
    double set_brightness(double brightness) { return set(2, brightness_, brightness); }

private:
    double set(int index, double& member, double value);
    double hue_ = 0, saturation_ = 0, brightness_ = 0;
};
