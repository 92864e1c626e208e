/*
 * Lists the border styles for scripts under upper-case names, in a table built on the first call.
 */
#include "flixel/text/FlxTextBorderStyle.h"

template<> const Class& enumTable<FlxTextBorderStyle>() {
    using enum FlxTextBorderStyle;
    static const Class& table = defineEnum<FlxTextBorderStyle>(
        "flixel.text.FlxTextBorderStyle",
        {{"NONE", None}, {"SHADOW", Shadow}, {"OUTLINE", Outline}, {"OUTLINE_FAST", OutlineFast}});
    return table;
}
