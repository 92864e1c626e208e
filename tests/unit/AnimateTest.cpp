#include "core/Json.h"
#include "flxanimate/FlxAnimate.h"
#include "flxanimate/frames/FlxAnimateFrames.h"

#include <gtest/gtest.h>

namespace {
// A body that moves to the right, with an arm above it that turns on its own time, under a mask; and a symbol
// that contains itself.
constexpr const char* figure = R"({
  "AN": {"N": "doc", "SN": "main", "STI": {"SI": {"SN": "main", "TRP": {"x": 7, "y": 9}, "M3D": [1,0,0,1,100,0]}},
    "TL": {"L": [
      {"LN": "mask", "LT": "Clp", "FR": [{"I": 0, "DU": 4, "E": [{"ASI": {"N": "hand", "M3D": [1,0,0,1,0,0]}}]}]},
      {"LN": "labels", "FR": [{"N": "still", "I": 0, "DU": 1, "E": []}, {"N": "go", "I": 1, "DU": 3, "E": []}]},
      {"LN": "arm", "Clpb": "mask", "FR": [{"I": 1, "DU": 3, "E": [{"SI": {"SN": "arm", "ST": "G", "FF": 1, "LP": "LP",
        "M3D": [2,0,0,2,10,0], "C": {"M": "AD", "RM": 0.5, "AO": -10, "RO": 20}}}]}]},
      {"LN": "body", "FR": [
        {"I": 0, "DU": 2, "E": [{"ASI": {"N": "body", "M3D": [1,0,0,1,0,0]}}]},
        {"I": 2, "DU": 2, "E": [{"ASI": {"N": "body", "M3D": [1,0,0,1,5,0]}}]}]}]}},
  "SD": {"S": [
    {"SN": "arm", "TL": {"L": [{"LN": "a", "FR": [
      {"I": 0, "DU": 1, "E": [{"ASI": {"N": "hand", "M3D": [0,1,-1,0,0,0]}}]},
      {"I": 1, "DU": 1, "E": [{"ASI": {"N": "hand", "M3D": [1,0,0,1,3,4]}}]}]}]}},
    {"SN": "endless", "TL": {"L": [{"LN": "a", "FR": [{"I": 0, "DU": 1, "E": [
      {"ASI": {"N": "body", "M3D": [1,0,0,1,0,0]}}, {"SI": {"SN": "endless"}}, {"SI": {"SN": "endless"}}]}]}]}}]},
  "MD": {"FRT": 10}})";

constexpr const char* pieces = R"({"ATLAS": {"SPRITES": [
  {"SPRITE": {"name": "body", "x": 0, "y": 0, "w": 10, "h": 20, "rotated": false}},
  {"SPRITE": {"name": "hand", "x": 10, "y": 0, "w": 8, "h": 4, "rotated": true}}]},
  "meta": {"resolution": "1"}})";

Ref<FlxAnimate> loaded() {
    const auto sprite = make<FlxAnimate>();
    sprite->anim->_loadAtlas(parseJson(figure));
    sprite->set_frames(
        FlxAnimateFrames::fromSpriteMap(pieces, make<FlxGraphic>(make<BitmapData>(20, 20), "pieces")));
    return sprite;
}

// Returns the upper left and the lower right corner of each piece.
std::string drawn(FlxAnimate& sprite) {
    std::string text;
    for (const auto& piece : sprite.anim->pieces(sprite.frames()))
        for (const int corner : {0, 2})
            text += std::to_string(int(piece.quad[corner].x)) + "," +
                    std::to_string(int(piece.quad[corner].y)) + (corner ? " " : "-");
    return text;
}

TEST(FlxAnimate, FlattensSymbols) {
    const auto sprite = loaded();
    FlxAnim& anim = *sprite->anim;
    EXPECT_EQ(drawn(*sprite), "");
    EXPECT_FALSE(anim.curSymbol());
    EXPECT_EQ(anim.curInstance->symbol->transformationPoint.y(), 9);
    anim.addBySymbol("all", "main", 0, false);
    anim.addBySymbol("go", "go");
    anim.addBySymbolIndices("some", "main", {2, 0, 99});
    anim.addBySymbol("nothing", "nobody");
    EXPECT_EQ(anim.animsMap.size(), 3);

    anim.play(); // the main timeline, without an entry of its own
    EXPECT_EQ(anim.length(), 4);
    EXPECT_EQ(anim.curInstance, anim.stageInstance);
    EXPECT_EQ(anim.animsMap.size(), 3);

    anim.play("all");
    EXPECT_EQ(drawn(*sprite), "0,0-10,20 ");
    sprite->update(0.1);
    EXPECT_EQ(drawn(*sprite), "0,0-10,20 16,8-24,24 ");
    const Tint& tint = anim.pieces(sprite->frames())[1].tint;
    EXPECT_EQ(tint.red, 0.5f);
    EXPECT_EQ(tint.redOffset, 20);
    EXPECT_EQ(tint.alphaOffset, -10);
    EXPECT_EQ(sprite->width(), 24);
    sprite->origin.set(7, 9);
    sprite->setGraphicSize(48);
    sprite->updateHitbox();
    EXPECT_EQ(sprite->scale.y(), 2);
    EXPECT_EQ(sprite->origin.x(), 7);
    sprite->update(0.1);
    EXPECT_EQ(drawn(*sprite), "5,0-15,20 10,0--6,8 ");
    int ends = 0;
    anim.onComplete = [&] { ++ends; };
    sprite->update(1);
    sprite->update(1);
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(anim.finished());
    EXPECT_EQ(anim.curFrame(), 3);

    anim.play("go");
    EXPECT_EQ(anim.length(), 3);
    EXPECT_EQ(drawn(*sprite), "0,0-10,20 16,8-24,24 ");
    anim.pause();
    sprite->update(0.1);
    EXPECT_EQ(anim.curFrame(), 0);
    anim.play();
    sprite->update(0.1);
    EXPECT_EQ(anim.curFrame(), 1);
    anim.play("some");
    EXPECT_EQ(drawn(*sprite), "5,0-15,20 10,0--6,8 ");
}

TEST(FlxAnimate, SurvivesBrokenFiles) {
    const auto sprite = loaded();
    sprite->anim->addBySymbol("endless", "endless");
    sprite->anim->play("endless");
    EXPECT_GT(sprite->anim->pieces(sprite->frames()).size(), 100);

    for (const char* text : {"{}", "[]", R"({"AN": {"TL": {}}})",
                             R"({"AN": {"TL": {"L": [{"FR": [{"I": 2000000000, "DU": 2000000000}]}]}}})"}) {
        EXPECT_THROW(sprite->anim->_loadAtlas(parseJson(text)), Error) << text;
        sprite->anim->addBySymbol("a", "main");
        sprite->anim->play("a");
        sprite->update(1);
        EXPECT_EQ(sprite->width(), 0);
    }
    // Files with the long names of all members, and with "color" in lower case.
    sprite->anim->_loadAtlas(
        parseJson(R"({"ANIMATION": {"SYMBOL_name": "m", "TIMELINE": {"LAYERS": [{"Frames": [
        {"index": 0, "duration": 1, "elements": [{"SYMBOL_Instance": {"SYMBOL_name": "s", "Matrix3D":
        {"m00": 1, "m01": 0, "m10": 0, "m11": 1, "m30": 2, "m31": 3}, "color": {"Mode": "TINT",
        "tintColor": "#FF0000", "TintMultiplier": 0.5}}}]}]}]}}, "SYMBOL_DICTIONARY": {"Symbols": [
        {"SYMBOL_name": "s", "TIMELINE": {"LAYERS": [{"Frames": [{"index": 0, "duration": 1, "elements":
        [{"ATLAS_SPRITE_instance": {"name": "body", "Position": {"x": 1, "y": 1}}}]}]}]}}]}})"));
    sprite->anim->play();
    EXPECT_EQ(drawn(*sprite), "3,4-13,24 ");
    EXPECT_EQ(sprite->anim->pieces(sprite->frames())[0].tint.redOffset, 127.5f);
    sprite->destroy();
    sprite->destroy();
    sprite->update(1);
    EXPECT_EQ(sprite->width(), 0);
    EXPECT_THROW(make<FlxAnimate>(0, 0, "no/such/folder"), Error);
}
}
