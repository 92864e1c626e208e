#include "backend/ui/WidgetStyle.h"

WidgetStyle widgetStyle(std::uint32_t bgColor, std::uint32_t textColor, double bgAlpha) {
    return {{"bgColor", int(bgColor)}, {"textColor", int(textColor)}, {"bgAlpha", bgAlpha}};
}

void applyStyle(const WidgetStyle& style, FlxSprite& bg, FlxText& text, double alpha) {
    bg.set_color(style["bgColor"].toInt());
    bg.set_alpha(style["bgAlpha"].toFloat() * alpha);
    text.set_color(style["textColor"].toInt());
}
