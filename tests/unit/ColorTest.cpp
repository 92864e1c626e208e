#include "core/core.h"
#include "flixel/util/FlxColor.h"

#include <gtest/gtest.h>

namespace {
TEST(FlxColor, ReadsTexts) {
    const std::pair<const char*, std::optional<int>> cases[] = {
        {" #ff8000 ", 0xFFFF8000}, {"0x80FF8000", 0x80FF8000}, {"red", FlxColor::RED},
        {"Transparent", 0},        {"ff8000", std::nullopt},   {"#ff800", std::nullopt},
        {"#gg0000", std::nullopt}, {"#-f8000", std::nullopt},  {"", std::nullopt},
    };
    for (const auto& [text, color] : cases) EXPECT_EQ(FlxColor::fromString(text), color) << text;
}

TEST(FlxColor, ConvertsBetweenModels) {
    EXPECT_EQ(FlxColor::fromRGB(300, -5, 16), int(0xFFFF0010));
    EXPECT_EQ(FlxColor::fromRGBFloat(0.5, 0, 2, 0.5), int(0x808000FF));
    EXPECT_EQ(FlxColor::fromCMYK(0, 0.5, 1, 0), int(0xFFFF8000));
    for (int hue = 0; hue < 360; hue += 60) {
        const int color = FlxColor::fromHSB(hue + 360, 1, 1);
        EXPECT_EQ(color, FlxColor::fromHSL(hue, 1, 0.5));
        EXPECT_NEAR(FlxColor::hue(color), hue, 1e-9);
    }
    EXPECT_EQ(FlxColor::fromHSB(30, 0.5, 0.8), int(0xFFCC9966));
    EXPECT_NEAR(FlxColor::saturation(0xCC9966), 0.5, 1e-9);
    EXPECT_EQ(FlxColor::saturation(FlxColor::BLACK), 0);
    EXPECT_EQ(FlxColor::interpolate(FlxColor::BLACK, 0xFFFFFF, 0.5), int(0x7F7F7F7F));
}
}
