// The look of a widget in one state: a record of "bgColor", "textColor" and "bgAlpha". The alpha bytes of the
// two colours are ignored.
#pragma once

#include "flixel/text/FlxText.h"

using WidgetStyle = Record;

WidgetStyle widgetStyle(std::uint32_t bgColor, std::uint32_t textColor, double bgAlpha);
// Applies a style to a widget's background and text. `alpha` is the widget's own opacity.
void applyStyle(const WidgetStyle& style, FlxSprite& bg, FlxText& text, double alpha = 1);
