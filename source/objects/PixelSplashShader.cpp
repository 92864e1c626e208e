#include "objects/PixelSplashShader.h"

const Class& PixelSplashShader::classTable() {
    static const Class& table =
        define<PixelSplashShader, FlxGraphicsShader>("objects.PixelSplashShader").constructor<>();
    return table;
}

void PixelSplashShader::init() {
    PaletteShader::init(R"(
void main() {
    vec2 blocks = openfl_TextureSize / vec2(green.a, blue.a);
    vec4 color = flixel_texture2D(bitmap, floor(openfl_TextureCoordv * blocks) / blocks);
    if (!hasTransform)
        gl_FragColor = color;
    else if (color.a == 0.0 || red.a == 0.0)
        gl_FragColor = color * openfl_Alphav;
    else
        gl_FragColor = recolor(color);
})");
    uBlocksize = make<ShaderParameter>();
    data().set("uBlocksize", uBlocksize);
}
