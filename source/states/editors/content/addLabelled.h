#pragma once

#include "flixel/text/FlxText.h"

// Adds a widget to a page or a prompt, with its label above it.
template<class Page, class Widget>
Ref<Widget> addLabelled(Page& page, const std::string& label, const Ref<Widget>& widget) {
    page.add(make<FlxText>(widget->x(), widget->y() - 15, 0, label));
    page.add(widget);
    return widget;
}
