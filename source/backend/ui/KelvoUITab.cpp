/*
 * Draws a tab with its name and carries the menu that belongs to it. The text and the menu are
 * separate objects, not children in a group, so this class itself passes on position, scroll
 * factor, cameras and destruction. The menu is updated and drawn through calls that receive the
 * box, since it is placed below the box's row of tabs.
 */
#include "backend/ui/KelvoUITab.h"

#include "backend/ui/KelvoUIBox.h"

const Class& KelvoUITab::classTable() {
    using Me = KelvoUITab;
    static const Class& table = define<Me, FlxSprite>("backend.ui.KelvoUITab")
                                    .constructor<std::optional<std::string>>()
                                    .property("name", &Me::name, &Me::set_name, &Me::name_)
                                    .field("text", &Me::text)
                                    .field("menu", &Me::menu)
                                    .method("resize", &Me::resize);
    return table;
}

void KelvoUITab::init(const std::optional<std::string>& name) {
    FlxSprite::init();
    menu = make<FlxSpriteGroup>();
    // One pixel is enough, because resize() stretches it.
    makeGraphic(1, 1);
    text = make<FlxText>(0, 0, 100);
    text->set_alignment(TextAlign::Center);
    set_name(name);
}

std::optional<std::string> KelvoUITab::set_name(const std::optional<std::string>& name) {
    text->set_text(name);
    return name_ = name;
}

void KelvoUITab::resize(int width, int height) {
    setGraphicSize(width, height);
    // Stretching alone changes only the scale; this brings width() and height() up to date, and
    // draw() centers the text by them.
    updateHitbox();
    text->set_fieldWidth(width);
}

void KelvoUITab::placeMenu(const KelvoUIBox& box) {
    menu->setPosition(box.x(), box.y() + box.tabHeight);
    menu->scrollFactor.set(box.scrollFactor.x(), box.scrollFactor.y());
}

void KelvoUITab::updateMenu(const KelvoUIBox& box, double elapsed) {
    if (!menu || !menu->exists() || !menu->active()) return;
    placeMenu(box);
    menu->update(elapsed);
}

void KelvoUITab::drawMenu(const KelvoUIBox& box) {
    if (!menu || !menu->exists() || !menu->visible()) return;
    // Placed again, because the box may have moved since the update, or an inactive menu may have
    // had none.
    placeMenu(box);
    menu->draw();
}

void KelvoUITab::draw() {
    FlxSprite::draw();
    if (!text || !text->visible()) return;
    // A tab 20 high with a text 14 high puts the text 3 below the top.
    text->setPosition(x(), y() + (height() - text->height()) / 2);
    text->scrollFactor.set(scrollFactor.x(), scrollFactor.y());
    text->draw();
}

void KelvoUITab::set_cameras(CameraList cameras) {
    // Both are null before init() has made them and after destroy().
    if (text) text->set_cameras(cameras);
    if (menu) menu->set_cameras(cameras);
    FlxSprite::set_cameras(cameras);
}

void KelvoUITab::destroy() {
    if (text) text->destroy();
    if (menu) menu->destroy();
    text = nullptr;
    menu = nullptr;
    FlxSprite::destroy();
}
