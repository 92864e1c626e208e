#include "shaders/RGBPaletteShader.h"

const Class& RGBPaletteShader::classTable() {
    static const Class& table =
        define<RGBPaletteShader, FlxGraphicsShader>("shaders.RGBPaletteShader").constructor<>();
    return table;
}

void RGBPaletteShader::init() {
    PaletteShader::init(R"(
void main() {
    vec4 color = flixel_texture2D(bitmap, openfl_TextureCoordv);
    gl_FragColor = hasTransform && color.a > 0.0 && red.a > 0.0 ? recolor(color) : color;
})");
}
