#include "backend/ui/KelvoUICheckBox.h"

#include "backend/ClientPrefs.h"
#include "backend/Paths.h"

const Class& KelvoUICheckBox::classTable() {
    using Me = KelvoUICheckBox;
    static const Class& table =
        define<Me, FlxSpriteGroup>("backend.ui.KelvoUICheckBox")
            .constructor<double, double, std::string, int, Function<void()>>({100, nullptr})
            .constant("CLICK_EVENT", CLICK_EVENT)
            .field("name", &Me::name)
            .field("box", &Me::box)
            .field("text", &Me::text)
            .property("label", &Me::label, &Me::set_label)
            .property("checked", &Me::checked, &Me::set_checked, &Me::checked_)
            .field("onClick", &Me::onClick)
            .field("broadcastCheckBoxEvent", &Me::broadcastCheckBoxEvent)
            .method("boxGraphic", &Me::boxGraphic);
    return table;
}

void KelvoUICheckBox::init(double x, double y, const std::string& label, int textWidth,
                           const Function<void()>& onClick) {
    Widget::init(x, y);
    box = make<FlxSprite>();
    boxGraphic();
    add(box);
    text = make<FlxText>(box->width() + 4, 0, textWidth, label);
    text->set_y((box->height() - text->height()) / 2);
    add(text);
    this->onClick = onClick;
}

void KelvoUICheckBox::boxGraphic() { loadBox("kelvo-ui/checkbox"); }

void KelvoUICheckBox::loadBox(const std::string& image) {
    box->loadGraphic(Paths::image(image, "embed"), true, 16, 16);
    box->set_antialiasing(ClientPrefs::data->antialiasing);
    box->animation->add("false", {0});
    box->animation->add("true", {1});
    box->animation->play("false");
}

bool KelvoUICheckBox::set_checked(bool checked) {
    box->animation->play(checked ? "true" : "false");
    return checked_ = checked;
}

std::string KelvoUICheckBox::set_label(const std::string& label) {
    text->set_text(label);
    return label;
}

void KelvoUICheckBox::update(double elapsed) {
    Widget::update(elapsed);
    if (!isPressed(*this)) return;
    set_checked(!checked_);
    report(CLICK_EVENT, broadcastCheckBoxEvent, onClick);
}

void KelvoUICheckBox::destroy() {
    onClick = nullptr;
    Widget::destroy();
}
