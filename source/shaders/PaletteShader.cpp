#include "shaders/PaletteShader.h"

namespace {
constexpr const char* vertexSource = R"(#pragma header
attribute vec4 travel0, travel1, travel2;
varying vec4 red, green, blue;
void main() {
    #pragma body
    red = travel0;
    green = travel1;
    blue = travel2;
})";

// The alpha components contain other values: `red.a` is the strength of the effect, `green.a` and `blue.a`
// are the width and height of a pixel in PixelSplashShader.
constexpr const char* fragmentHeader = R"(#pragma header
varying vec4 red, green, blue;
vec4 recolor(vec4 color) {
    vec3 mixed = min(color.r * red.rgb + color.g * green.rgb + color.b * blue.rgb, vec3(1.0));
    color = mix(color, vec4(mixed, color.a), red.a);
    return color.a > 0.0 ? color : vec4(0.0);
}
)";
}

void PaletteShader::init(const char* fragment) {
    FlxGraphicsShader::init(std::string(fragmentHeader) + fragment, std::string(vertexSource));
    const auto declare = [&](const char* name) {
        const Ref<ShaderParameter> parameter = make<ShaderParameter>();
        data().set(name, parameter);
        return parameter;
    };
    r = declare("r");
    g = declare("g");
    b = declare("b");
    mult = declare("mult");
}

const std::array<float, 12>* PaletteShader::vertexValues() {
    const auto copy = [&](const Ref<ShaderParameter>& from, std::size_t count, std::size_t to) {
        const Value value = from ? from->value : Value();
        const auto* list = value.isList() ? static_cast<const ListBase*>(value.held()) : nullptr;
        for (std::size_t i = 0; i < count; ++i)
            values_[to + i] = list && i < list->length() ? float(list->valueAt(i).toFloat()) : 0;
    };
    copy(r, 3, 0);
    copy(mult, 1, 3);
    copy(g, 3, 4);
    copy(b, 3, 8);
    if (uBlocksize) {
        const Value size = uBlocksize->value;
        copy(uBlocksize, 1, 7);
        values_[11] = size.isList() ? float(size.at(1).toFloat()) : 0;
    }
    return &values_;
}
