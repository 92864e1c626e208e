/*
 * Makes the text format known to scripts and fills the three properties that its constructor
 * takes. The other properties start as null and are set one by one afterwards.
 */
#include "openfl/text/TextFormat.h"

const Class& TextFormat::classTable() {
    static const Class& table =
        define<TextFormat, Object>("openfl.text.TextFormat")
            .constructor<std::optional<std::string>, std::optional<int>, std::optional<int>>(
                {nullptr, nullptr, nullptr})
            .field("font", &TextFormat::font)
            .field("size", &TextFormat::size)
            .field("color", &TextFormat::color)
            .field("bold", &TextFormat::bold)
            .field("italic", &TextFormat::italic)
            .field("underline", &TextFormat::underline)
            .field("align", &TextFormat::align)
            .field("letterSpacing", &TextFormat::letterSpacing);
    return table;
}

// Overwrites all three, also with null, so an argument that is left out clears the property.
void TextFormat::init(std::optional<std::string> font, std::optional<int> size, std::optional<int> color) {
    this->font = font;
    this->size = size;
    this->color = color;
}
