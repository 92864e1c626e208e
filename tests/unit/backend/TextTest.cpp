#include "GameFolder.h"
#include "backend/CoolUtil.h"
#include "backend/Language.h"
#include "flixel/FlxSprite.h"
#include "flixel/graphics/FlxGraphic.h"

#include <tuple>

namespace {
TEST(CoolUtil, SplitsTextsIntoLines) {
    const std::pair<const char*, const char*> cases[] = {
        {"  a\r\n\r\nb  \n", "[a,,b]"}, {"", "[]"}, {" \n ", "[]"}, {"x", "[x]"}};
    for (const auto& [text, lines] : cases) EXPECT_EQ(Value(CoolUtil::listFromString(text)).toText(), lines);
    EXPECT_EQ(CoolUtil::listFromString("").size(), 1u);
}

using CoolUtilFiles = GameFolder;
TEST_F(CoolUtilFiles, ReadsLists) {
    write("list.txt", "\xEF\xBB\xBFone\ntwo");
    Files::createFolder("folder");
    EXPECT_EQ(Value(CoolUtil::coolTextFile("list.txt")).toText(), "[one,two]");
    EXPECT_EQ(CoolUtil::coolTextFile("missing.txt").size(), 0u);
    EXPECT_EQ(CoolUtil::coolTextFile("folder").size(), 0u);
}

TEST(CoolUtil, ReadsColors) {
    const std::pair<const char*, unsigned> cases[] = {{"0x80112233", 0xFF112233}, {"112233", 0xFF112233},
                                                      {"#80112233", 0x80112233},  {" red\n", 0xFFFF0000},
                                                      {"nonsense", 0xFFFFFFFF},   {"", 0xFFFFFFFF}};
    for (const auto& [text, color] : cases)
        EXPECT_EQ(unsigned(CoolUtil::colorFromString(text)), color) << text;
}

TEST(CoolUtil, RoundsDown) {
    const std::tuple<double, int, double> floors[] = {{12.3456, 2, 12.34},
                                                      {-1.25, 1, -1.3},
                                                      {-9.99, 0, -10},
                                                      {0.129, 2, 0.12},
                                                      {99999999.129, 2, 99999999.12}};
    for (const auto& [value, decimals, floor] : floors)
        EXPECT_EQ(CoolUtil::floorDecimal(value, decimals), floor);
    EXPECT_EQ(CoolUtil::quantize(0.125, 4), 0.25);
    EXPECT_EQ(CoolUtil::quantize(-0.125, 4), 0);
    EXPECT_EQ(Value(CoolUtil::numberArray(5, 2)).toText(), "[2,3,4]");
    EXPECT_TRUE(CoolUtil::numberArray(1, 4).empty());
}

TEST(CoolUtil, FindsTheDominantColor) {
    const auto dominant = [](std::vector<std::uint32_t> pixels) {
        const auto sprite = make<FlxSprite>();
        const int width = int(pixels.size());
        sprite->loadGraphic(make<FlxGraphic>(make<BitmapData>(Image{width, 1, std::move(pixels)}), "pixels"));
        return unsigned(CoolUtil::dominantColor(sprite));
    };
    EXPECT_EQ(dominant({0xFFFF0000, 0xFF0000FF, 0x80FF0000, 0xFF000000, 0xFF000000, 0xFF000000}), 0xFFFF0000);
    EXPECT_EQ(dominant({0xFFFF0000, 0xFF0000FF}), 0xFF0000FF); // of equally frequent colours the later one
    EXPECT_EQ(dominant({0x00FF0000, 0xFF000000}), 0xFF000000);
}

TEST(Language, FillsInValues) {
    EXPECT_EQ(Language::getPhrase("k", "BEST: {1} ({2}%) {1}{3}", {1000, 95.5}),
              "BEST: 1000 (95.5%) 1000{3}");
    EXPECT_EQ(Language::getPhrase("k", "{1}", {"{2}", "x"}), "x");
    EXPECT_EQ(Language::getPhrase("k", "{1}", {"{1}", true}), "{1}");
    EXPECT_EQ(Language::getPhrase("key"), "key");
    EXPECT_EQ(Language::getPhrase("key", ""), "");
}
}
