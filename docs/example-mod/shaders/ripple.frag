#pragma header
uniform float time; // seconds, set by data/frog-choir/water.lua

void main() {
    vec2 place = openfl_TextureCoordv;
    place.x += sin(place.y * 24.0 + time * 3.0) * 0.008;
    vec4 color = flixel_texture2D(bitmap, place);
    gl_FragColor = vec4(color.rgb * vec3(0.75, 1.0, 0.95), color.a);
}
