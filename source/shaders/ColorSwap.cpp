#include "shaders/ColorSwap.h"

const Class& ColorSwap::classTable() {
    using Me = ColorSwap;
    static const Class& table =
        define<Me, Object>("shaders.ColorSwap")
            .constructor<>()
            .field("shader", &Me::shader)
            .property("hue", &Me::hue, &Me::set_hue, &Me::hue_)
            .property("saturation", &Me::saturation, &Me::set_saturation, &Me::saturation_)
            .property("brightness", &Me::brightness, &Me::set_brightness, &Me::brightness_);
    return table;
}

void ColorSwap::init() {
    shader = make<ColorSwapShader>();
    shader->parameter("uTime")->value = List<double>(0, 0, 0);
    shader->parameter("awesomeOutline")->value = List<bool>(false);
}

double ColorSwap::set(int index, double& member, double value) {
    member = value;
    shader->parameter("uTime")->value.put(index, value);
    return value;
}
