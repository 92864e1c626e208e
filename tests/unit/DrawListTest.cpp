#include "display/DrawList.h"
#include "HiddenWindow.h"
#include "flixel/addons/display/FlxRuntimeShader.h"
#include "openfl/display/BitmapData.h"
#include "shaders/RGBPalette.h"

#include <epoxy/gl.h>
#include <gtest/gtest.h>

namespace {
// Provides draw(), which draws a single pixel and returns the pixel's colour.
struct DrawListTest : testing::Test {
    static void SetUpTestSuite() { hiddenWindow(); }

    std::uint32_t draw(std::uint32_t color, const Ref<FlxRuntimeShader>& shader = nullptr,
                       BlendMode blend = BlendMode::Normal) {
        const Ref<Texture> picture = new Texture(Image{1, 1, {color}});
        DrawList list;
        list.quad({picture.get(), shader.get(), blend},
                  {{{0, 0, 0, 0}, {1, 0, 1, 0}, {1, 1, 1, 1}, {0, 1, 0, 1}}}, {});
        list.draw({surface.get(), 1, 1}, {}, {0, 0, 1, 1});
        return surface->read().pixels[0];
    }

    const Ref<Texture> surface = new Texture(1, 1);
};
constexpr std::uint32_t white = 0xFFFFFFFF, gray = 0xFF808080, blue = 0xFF0000FF;
}

TEST_F(DrawListTest, UniformsBelongToTheirShader) {
    const std::string source = R"(#pragma header
uniform vec2 gains[2] = vec2[](vec2(1.0, 0.0), vec2(0.0, 1.0));
uniform int off;
void main() {
    vec4 color = flixel_texture2D(bitmap, openfl_TextureCoordv);
    gl_FragColor = off == 1 ? color : vec4(color.rg * gains[0] + color.rg * gains[1], 0.0, color.a);
})";
    const auto first = make<FlxRuntimeShader>(source), second = make<FlxRuntimeShader>(source);
    EXPECT_EQ(draw(white, first), 0xFFFFFF00);
    first->setFloatArray("gains", {0, 0, 0}); // three of four values: the last one stays as it was
    EXPECT_EQ(draw(white, first), 0xFF00FF00);
    EXPECT_EQ(draw(white, second), 0xFFFFFF00);
    second->setInt("off", 1);
    EXPECT_EQ(draw(white, second), white);
    EXPECT_EQ(draw(white, first), 0xFF00FF00);
}

TEST_F(DrawListTest, BrokenShadersLookLikeNone) {
    EXPECT_EQ(draw(gray, make<FlxRuntimeShader>(std::string("void main() { nonsense }"))), gray);
}

TEST_F(DrawListTest, DarkeningLeavesWhatLiesUnderNothing) {
    const auto darkened = [&](std::uint32_t below, std::uint32_t above) {
        draw(below);
        return draw(above, nullptr, BlendMode::Darken);
    };
    EXPECT_EQ(darkened(gray, 0), gray);
    EXPECT_EQ(darkened(gray, white), gray);
    EXPECT_EQ(darkened(white, gray), gray);
    EXPECT_EQ(darkened(gray, blue), 0xFF000080);
}

TEST_F(DrawListTest, SmallCardsTakeTheNotes) {
    GLint attributes = 0;
    glGetProgramiv(make<RGBPalette>()->shader->program()->id(), GL_ACTIVE_ATTRIBUTES, &attributes);
    EXPECT_LE(attributes, 8);
}

TEST_F(DrawListTest, VertexSourcesMayDeclareAllThemselves) {
    const std::string vertex = R"(
attribute float openfl_Alpha;
attribute vec4 openfl_ColorMultiplier, openfl_ColorOffset, openfl_Position;
attribute vec2 openfl_TextureCoord;
uniform mat4 openfl_Matrix;
varying vec2 place;
varying vec4 multiplier, offset;
void main() {
    place = openfl_TextureCoord;
    multiplier = openfl_ColorMultiplier * openfl_Alpha;
    offset = openfl_ColorOffset;
    gl_Position = openfl_Matrix * openfl_Position;
})";
    const std::string fragment = R"(
uniform sampler2D bitmap;
varying vec2 place;
varying vec4 multiplier, offset;
void main() { gl_FragColor = texture2D(bitmap, place) * multiplier + offset; }
)";
    const auto shader = make<FlxRuntimeShader>(fragment, vertex);
    ASSERT_TRUE(shader->program());
    EXPECT_EQ(draw(gray, shader), gray);
}

TEST_F(DrawListTest, PicturesTooLargeForTheCardAreReducedToTheirMean) {
    const int length = 3 * Texture::largestSide();
    // A pattern of three pixels: a white one, a half transparent white one, and a fully transparent red one.
    std::vector<std::uint32_t> stripes;
    for (int i = 0; i < length; ++i)
        stripes.push_back(i % 3 == 0 ? 0xFFFFFFFF : i % 3 == 1 ? 0x80FFFFFF : 0x00FF0000);
    for (const auto& [width, height] : {std::pair(length, 1), std::pair(1, length)}) {
        const Ref<Texture> picture = new Texture(Image{width, height, stripes});
        EXPECT_EQ(picture->width(), width);
        const Image seen = picture->read();
        for (const int i : {0, 1, length / 2, length - 1})
            EXPECT_EQ(seen.pixels[std::size_t(i)], 0x80FFFFFF) << i;
    }
}
