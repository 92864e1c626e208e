#include "kelvolua/DebugLuaText.h"

#include "backend/Paths.h"
#include "flixel/FlxG.h"
#include "flixel/util/FlxColor.h"

#include <algorithm>

const Class& DebugLuaText::classTable() {
    static const Class& table = define<DebugLuaText, FlxText>("kelvolua.DebugLuaText")
                                    .constructor<>()
                                    .field("disableTime", &DebugLuaText::disableTime);
    return table;
}

void DebugLuaText::init() {
    FlxText::init(10, 10, FlxG::width - 20, "", 16);
    setFormat(Paths::font("vcr.ttf"), 16, FlxColor::WHITE, TextAlign::Left, FlxTextBorderStyle::Outline,
              FlxColor::BLACK);
    scrollFactor.set();
    set_borderSize(1);
}

void DebugLuaText::stay() {
    disableTime = 6;
    set_alpha(1);
}

void DebugLuaText::update(double elapsed) {
    FlxText::update(elapsed);
    disableTime = std::max(disableTime - elapsed, 0.);
    if (disableTime < 1) set_alpha(disableTime);
    if (alpha() == 0 || y() >= FlxG::height) kill();
}
