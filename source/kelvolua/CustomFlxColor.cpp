#include "kelvolua/CustomFlxColor.h"

#include "core/core.h"
#include "flixel/util/FlxColor.h"

const Class& CustomFlxColor::classTable() {
    static std::deque<int> colors;
    static const Class& table = []() -> const Class& {
        auto builder = define<CustomFlxColor>("kelvolua.CustomFlxColor");
        for (const Class::Member& member : FlxColor::classTable().statics())
            if (member.kind == Class::Member::Field)
                builder.statics(member.name.c_str(), &colors.emplace_back(member.defaults[0].toInt()));
        return builder.staticMethod("fromInt", &FlxColor::fromInt)
            .staticMethod("fromRGB", &FlxColor::fromRGB, {255})
            .staticMethod("fromRGBFloat", &FlxColor::fromRGBFloat, {1})
            .staticMethod("fromCMYK", &FlxColor::fromCMYK, {1})
            .staticMethod("fromHSB", &FlxColor::fromHSB, {1})
            .staticMethod("fromHSL", &FlxColor::fromHSL, {1})
            .staticMethod(
                "fromString",
                +[](const std::string& text) { return FlxColor::fromString(text).value_or(0); });
    }();
    return table;
}
