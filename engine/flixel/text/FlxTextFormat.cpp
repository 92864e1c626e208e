/*
 * Makes text formats available to scripts and stores what their constructor gets, without checks
 * or conversions.
 */
#include "flixel/text/FlxTextFormat.h"

const Class& FlxTextFormat::classTable() {
    // Each constructor parameter defaults to null, so a script can give a colour alone and leave
    // the rest unchanged.
    static const Class& table =
        define<FlxTextFormat, Object>("flixel.text.FlxTextFormat")
            .constructor<std::optional<int>, std::optional<bool>, std::optional<bool>, std::optional<int>>(
                {nullptr, nullptr, nullptr, nullptr})
            .field("fontColor", &FlxTextFormat::fontColor)
            .field("bold", &FlxTextFormat::bold)
            .field("italic", &FlxTextFormat::italic)
            .field("borderColor", &FlxTextFormat::borderColor);
    return table;
}

void FlxTextFormat::init(std::optional<int> fontColor, std::optional<bool> bold, std::optional<bool> italic,
                         std::optional<int> borderColor) {
    // The parameters hide the members of the same name, so `this->` is needed.
    this->fontColor = fontColor;
    this->bold = bold;
    this->italic = italic;
    this->borderColor = borderColor;
}
