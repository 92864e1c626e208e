#include "backend/ui/KelvoUIDropDownItem.h"

#include "flixel/util/FlxColor.h"

const Class& KelvoUIDropDownItem::classTable() {
    using Me = KelvoUIDropDownItem;
    static const Class& table = define<Me, FlxSpriteGroup>("backend.ui.KelvoUIDropDownItem")
                                    .constructor<double, double, double>({0, 0, 100})
                                    .field("hoverStyle", &Me::hoverStyle)
                                    .field("normalStyle", &Me::normalStyle)
                                    .field("bg", &Me::bg)
                                    .field("text", &Me::text)
                                    .field("onClick", &Me::onClick)
                                    .field("forceNextUpdate", &Me::forceNextUpdate)
                                    .property("label", &Me::label, &Me::set_label, &Me::label_)
                                    .method("update", &Me::update);
    return table;
}

void KelvoUIDropDownItem::init(double x, double y, double width) {
    hoverStyle = widgetStyle(0xFF0066FF, 0xFFFFFFFF, 1);
    normalStyle = widgetStyle(0xFFFFFFFF, 0xFF000000, 1);
    Widget::init(x, y);
    bg = addRectangle(width, 20);
    text = make<FlxText>(0, 0, width, "", 8);
    text->set_color(FlxColor::BLACK);
    add(text);
}

std::optional<std::string> KelvoUIDropDownItem::set_label(const std::optional<std::string>& label) {
    label_ = label;
    text->set_text(label);
    constexpr int space = 6; // pixels, half of them above the text and half below it
    bg->scale.set(bg->scale.x(), text->height() + space);
    bg->updateHitbox();
    text->setPosition(bg->x(), bg->y() + space / 2);
    return label;
}

void KelvoUIDropDownItem::update(double elapsed) {
    Widget::update(elapsed);
    if (isPressed(*bg) && onClick) onClick();
}

void KelvoUIDropDownItem::drawParts() {
    applyStyle(isPointedAt(*bg) ? hoverStyle : normalStyle, *bg, *text, alpha());
    Widget::drawParts();
}

void KelvoUIDropDownItem::destroy() {
    onClick = nullptr;
    Widget::destroy();
}
