#include "backend/ui/Label.h"

#include "backend/Paths.h"
#include "flixel/util/FlxColor.h"

#include <algorithm>

Ref<FlxText> makeLabel(double x, double y, double width, const std::string& text, int size,
                       TextAlign alignment, double outline) {
    const auto label = make<FlxText>(x, y, width, text, size);
    label->setFormat(Paths::font("vcr.ttf"), size, FlxColor::WHITE, alignment);
    if (outline > 0) label->setBorderStyle(FlxTextBorderStyle::Outline, FlxColor::BLACK, outline);
    label->scrollFactor.set(0, 0);
    return label;
}

void fitText(FlxText& label, const std::string& text, int size, double room) {
    constexpr int smallest = 8;
    label.set_size(size);
    label.set_text(text);
    if (label.width() > room) label.set_size(std::max(smallest, int(size * room / label.width())));
}
