#include "flixel/addons/display/FlxPieDial.h"
#include "flixel/addons/display/FlxRuntimeShader.h"
#include "flixel/ui/FlxBar.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Bar, KeepsItsValueInTheRange) {
    const auto bar = make<FlxBar>(0, 0, FlxBarFillDirection::LeftToRight, 100, 10, Value(), "", 0, 2);
    struct Case {
        double min, max, value, expected, percent;
    };
    for (const Case& c : {Case{0, 2, 1, 1, 50},
                          {0, 2, 5, 2, 100},
                          {0, 2, -1, 0, 0},
                          {0, 2, NAN, 0, 0},
                          {1, 1, 7, 1, 0},
                          {0, INFINITY, 50, 50, 0},
                          {5, 0, 3, 5, 0},
                          {NAN, NAN, 3, 0, 0}}) {
        bar->setRange(c.min, c.max);
        bar->set_value(c.value);
        EXPECT_EQ(bar->value(), c.expected) << c.min << " " << c.max << " " << c.value;
        EXPECT_EQ(bar->percent(), c.percent) << c.min << " " << c.max << " " << c.value;
    }
}

TEST(Bar, FollowsItsParent) {
    const auto parent = make<FlxSprite>(25, 0);
    const auto bar =
        make<FlxBar>(0, 0, FlxBarFillDirection::LeftToRight, 100, 10, Value(parent), "x", 0, 100);
    EXPECT_EQ(bar->percent(), 25);
    int filled = 0;
    bar->filledCallback = [&] { ++filled; };
    parent->set_x(300);
    for (int i = 0; i < 3; ++i) bar->update(0.1);
    EXPECT_EQ(bar->value(), 100);
    EXPECT_EQ(filled, 1);
}

TEST(PieDial, FillsFromTheTop) {
    const auto dial = make<FlxPieDial>(0, 0, 20);
    const auto quarters = [&] {
        std::string marks;
        for (auto [x, y] : {std::pair{30, 10}, {30, 30}, {10, 30}, {10, 10}})
            marks += dial->pixels()->getPixel32(x, y) == -1 ? 'x' : '-';
        return marks;
    };
    EXPECT_EQ(quarters(), "xxxx");
    dial->set_amount(0.5);
    EXPECT_EQ(quarters(), "xx--");
    dial->replaceColor(-1, int(0xFFFF0000));
    dial->set_amount(0.25);
    EXPECT_EQ(dial->pixels()->getPixel32(30, 10), int(0xFFFF0000));
    dial->set_amount(0);
    EXPECT_EQ(dial->pixels()->getPixel32(20, 10), 0);
}

TEST(Shader, KnowsItsUniforms) {
    const auto shader = make<FlxRuntimeShader>(R"(#pragma header
// uniform float commented;
uniform float speed, limits[2]; /* uniform int hidden; */
uniform lowp vec3 tint = vec3(1.0, 0.5, 0.0);
uniform sampler2D mask;
void main() {})");
    const Value object = shader;
    for (const char* name : {"speed", "limits", "tint", "mask"}) {
        EXPECT_FALSE(shader->data()[name].isNull()) << name;
        EXPECT_FALSE(object.get(name).isNull()) << name;
    }
    EXPECT_EQ(shader->data().size(), 4u);
    EXPECT_EQ(shader->getFloat("speed"), std::nullopt);
    shader->setFloat("speed", 2.5);
    EXPECT_EQ(shader->getFloat("speed"), 2.5);
    shader->setFloat("missing", 1);
    EXPECT_EQ(shader->getFloat("missing"), std::nullopt);
    object.get("data").get("limits").set("value", List<int>(3, 4));
    EXPECT_EQ(shader->getFloatArray("limits")[1], 4);
}
