#include "shaders/ColorSwapShader.h"

const Class& ColorSwapShader::classTable() {
    static const Class& table =
        define<ColorSwapShader, FlxGraphicsShader>("shaders.ColorSwapShader").constructor<>();
    return table;
}

void ColorSwapShader::init() {
    FlxGraphicsShader::init(R"(
#pragma header

uniform vec3 uTime; // added to the hue in turns, added to the saturation, part by which the value grows
uniform bool awesomeOutline;

vec3 toHsv(vec3 color) {
    vec4 k = vec4(0.0, -1.0 / 3.0, 2.0 / 3.0, -1.0);
    vec4 p = mix(vec4(color.bg, k.wz), vec4(color.gb, k.xy), step(color.b, color.g));
    vec4 q = mix(vec4(p.xyw, color.r), vec4(color.r, p.yzx), step(p.x, color.r));
    float d = q.x - min(q.w, q.y);
    float e = 1.0e-10;
    return vec3(abs(q.z + (q.w - q.y) / (6.0 * d + e)), d / (q.x + e), q.x);
}

vec3 toRgb(vec3 hsv) {
    vec3 p = abs(fract(hsv.xxx + vec3(1.0, 2.0 / 3.0, 1.0 / 3.0)) * 6.0 - 3.0);
    return hsv.z * mix(vec3(1.0), clamp(p - 1.0, 0.0, 1.0), hsv.y);
}

bool isCovered(vec2 shift) {
    return flixel_texture2D(bitmap, openfl_TextureCoordv + shift / openfl_TextureSize).a != 0.0;
}

void main() {
    vec4 color = flixel_texture2D(bitmap, openfl_TextureCoordv);
    vec3 hsv = toHsv(color.rgb);
    hsv = vec3(hsv.x + uTime.x, clamp(hsv.y + uTime.y, 0.0, 1.0), hsv.z * (1.0 + uTime.z));
    gl_FragColor = vec4(toRgb(hsv), color.a);
    if (awesomeOutline && color.a <= 0.5 &&
        (isCovered(vec2(3.0, 0.0)) || isCovered(vec2(-3.0, 0.0)) || isCovered(vec2(0.0, 3.0)) ||
         isCovered(vec2(0.0, -3.0))))
        gl_FragColor = vec4(1.0);
})");
}
