#include "flixel/graphics/frames/FlxAtlasFrames.h"

#include <gtest/gtest.h>

namespace {
Ref<FlxGraphic> sheet() {
    static const auto graphic = make<FlxGraphic>(make<BitmapData>(100, 50), "sheet");
    return graphic;
}

// Returns a frame's name, its rectangle on the sheet, its untrimmed size, its offset, and whether it is
// rotated.
std::string show(const Ref<FlxFrame>& f) {
    std::string text = f->name;
    for (const double n :
         {f->x, f->y, f->width, f->height, f->sourceWidth, f->sourceHeight, f->offsetX, f->offsetY})
        text += " " + std::to_string(int(n));
    return text + (f->angle ? " turned" : "");
}

TEST(FlxAtlasFrames, ReadsAllFormatsAlike) {
    const std::string sparrow = R"(<?xml version="1.0" encoding="UTF-16"?><!-- made by a tool -->
        <TextureAtlas imagePath="a.png">
          <SubTexture name="plain &amp; odd" x="1" y="2.0" width="30" height="20"/>
          <SubTexture name="trimmed" x="4" y="4" width="10" height="8" frameX="-3" frameY="-5" frameWidth="20" frameHeight="21"/>
          <SubTexture name="turned" x="40" y="0" width="8" height="10" frameX="-3" frameY="-5" frameWidth="20" frameHeight="21" rotated="true"/>
          <SubTexture name="outside" x="90" y="-5" width="30" height="20"/>
          <SubTexture name="outside turned" x="90" y="-5" width="30" height="20" rotated="true"/>
          <SubTexture name="nonsense" x="x" width="-4" height="inf"/>
        </TextureAtlas>)";
    const char* const expected[] = {"plain & odd 1 2 30 20 30 20 0 0",
                                    "trimmed 4 4 10 8 20 21 3 5",
                                    "turned 40 0 8 10 20 21 3 5 turned",
                                    "outside 90 0 10 15 30 20 0 5",
                                    "outside turned 90 0 10 15 20 30 5 20 turned",
                                    "nonsense 0 0 0 0 -4 0 0 0"};
    const auto frames = FlxAtlasFrames::fromSparrow(sheet(), sparrow);
    ASSERT_EQ(frames->numFrames(), 6);
    for (int i = 0; i < 6; ++i) EXPECT_EQ(show(frames->getByIndex(i)), expected[i]);

    const std::string entries[] = {
        R"("frame":{"x":4,"y":4,"w":10,"h":8},"spriteSourceSize":{"x":3,"y":5,"w":10,"h":8},"sourceSize":{"w":20,"h":21},"duration":50})",
        R"("rotated":true,"frame":{"x":40,"y":0,"w":10,"h":8},"spriteSourceSize":{"x":3,"y":5},"sourceSize":{"w":20,"h":21}})"};
    const auto list = FlxAtlasFrames::fromTexturePackerJson(
        sheet(),
        R"({"frames":[{"filename":"trimmed",)" + entries[0] + R"(,{"filename":"turned",)" + entries[1] + "]}",
        true);
    const auto map = FlxAtlasFrames::fromTexturePackerJson(sheet(), R"({"frames":{"trimmed":{)" + entries[0] +
                                                                        R"(,"turned":{)" + entries[1] + "}}");
    for (const auto& both : {list, map}) {
        ASSERT_EQ(both->numFrames(), 2);
        EXPECT_EQ(show(both->getByName("trimmed")), expected[1]);
        EXPECT_EQ(show(both->getByName("turned")), expected[2]);
    }
    EXPECT_EQ(list->getByIndex(0)->duration, 0.05);
    EXPECT_EQ(map->getByIndex(0)->duration, 0);
    const auto huge = FlxAtlasFrames::fromTexturePackerJson(
        sheet(), R"({"frames":{"a":{"frame":{"x":1e999,"w":5,"h":5},"sourceSize":{"w":1e999}}}})");
    EXPECT_EQ(show(huge->getByIndex(0)), "a 0 0 5 5 5 5 0 0");

    const auto packed = FlxAtlasFrames::fromSpriteSheetPacker(sheet(), "a b = 1 2 30 20\r\n\r\nc=4 4 10 8");
    EXPECT_EQ(show(packed->getByIndex(0)), "a b 1 2 30 20 30 20 0 0");
    EXPECT_EQ(show(packed->getByIndex(1)), "c 4 4 10 8 10 8 0 0");
}

TEST(FlxAtlasFrames, FailsWhereItShould) {
    EXPECT_FALSE(FlxAtlasFrames::fromSparrow(nullptr, "<broken"));
    EXPECT_THROW(FlxAtlasFrames::fromSparrow(sheet(), "<TextureAtlas><SubTexture"), Error);
    EXPECT_THROW(FlxAtlasFrames::fromSparrow(sheet(), "no/such/asset.xml"), Error);
    EXPECT_THROW(FlxAtlasFrames::fromTexturePackerJson(sheet(), "{}"), Error);
    EXPECT_THROW(FlxAtlasFrames::fromTexturePackerJson(sheet(), "{\"frames\":"), Error);
    EXPECT_THROW(FlxAtlasFrames::fromSpriteSheetPacker(sheet(), "<a>\n</a>"), Error);
}

TEST(FlxAtlasFrames, JoinsSheets) {
    const auto other = make<FlxGraphic>(make<BitmapData>(9, 9), "other");
    const auto first = FlxAtlasFrames::fromSpriteSheetPacker(sheet(), "a = 0 0 1 1\n"),
               second = FlxAtlasFrames::fromSpriteSheetPacker(other, "a = 0 0 2 2\nb = 0 0 3 3\n");
    const auto joined = make<FlxAtlasFrames>(first->parent);
    joined->addAtlas(first, true)->addAtlas(second, true);
    EXPECT_EQ(joined->numFrames(), 3);
    EXPECT_EQ(joined->getByName("a")->parent, other);
    joined->addAtlas(first);
    EXPECT_EQ(joined->getByName("a")->parent, other);
    EXPECT_EQ(first->numFrames(), 1);
}
}
