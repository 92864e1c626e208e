#include "backend/ui/KelvoUIButton.h"

#include "flixel/FlxG.h"
#include "flixel/input/mouse/FlxMouse.h"

const Class& KelvoUIButton::classTable() {
    using Me = KelvoUIButton;
    static const Class& table =
        define<Me, FlxSpriteGroup>("backend.ui.KelvoUIButton")
            .constructor<double, double, std::string, Function<void()>, int, int>({0, 0, "", nullptr, 80, 20})
            .constant("CLICK_EVENT", CLICK_EVENT)
            .field("name", &Me::name)
            .property("label", &Me::label, &Me::set_label, &Me::label_)
            .field("bg", &Me::bg)
            .field("text", &Me::text)
            .field("onClick", &Me::onClick)
            .field("clickStyle", &Me::clickStyle)
            .field("hoverStyle", &Me::hoverStyle)
            .field("normalStyle", &Me::normalStyle)
            .field("isClicked", &Me::isClicked)
            .field("forceCheckNext", &Me::forceCheckNext)
            .field("broadcastButtonEvent", &Me::broadcastButtonEvent)
            .method("resize", &Me::resize);
    return table;
}

void KelvoUIButton::init(double x, double y, const std::string& label, const Function<void()>& onClick,
                         int width, int height) {
    Widget::init(x, y);
    bg = addRectangle(width, height);
    text = make<FlxText>(0, 0, 1);
    text->set_alignment(TextAlign::Center);
    add(text);
    resize(width, height);
    set_label(label);
    this->onClick = onClick;
}

void KelvoUIButton::resize(int width, int height) {
    bg->scale.set(width, height);
    bg->updateHitbox();
    text->set_fieldWidth(width);
    placeText();
}

void KelvoUIButton::paint(int color) { normalStyle = widgetStyle(std::uint32_t(color), 0xFFFFFFFF, 1); }

void KelvoUIButton::placeText() { text->setPosition(bg->x(), bg->y() + (bg->height() - text->height()) / 2); }

std::string KelvoUIButton::set_label(const std::string& label) {
    text->set_text(label);
    placeText(); // the label may have more lines now
    return label_ = label;
}

void KelvoUIButton::update(double elapsed) {
    Widget::update(elapsed);
    const Ref<FlxMouse> mouse = FlxG::mouse;
    // The widget may have missed the release of the mouse button, if it wasn't updated then. So a mouse
    // button that is up, or was pressed in this very frame, ends the click.
    isClicked = isClicked && mouse->pressed() && !mouse->justPressed();
    if (!std::exchange(forceCheckNext, false) && !pointerMayHaveChanged()) return;
    isHovered_ = isPointedAt(*bg);
    if (!isPressed(*bg)) return;
    isClicked = true;
    report(CLICK_EVENT, broadcastButtonEvent, onClick);
}

void KelvoUIButton::drawParts() {
    applyStyle(isClicked ? clickStyle : isHovered_ ? hoverStyle : normalStyle, *bg, *text, alpha());
    Widget::drawParts();
}

void KelvoUIButton::destroy() {
    onClick = nullptr;
    Widget::destroy();
}
