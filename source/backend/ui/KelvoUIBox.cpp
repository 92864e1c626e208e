#include "backend/ui/KelvoUIBox.h"

#include "flixel/FlxG.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/util/FlxColor.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double quickClick = 0.15; // seconds
constexpr int minimizedStrip = 20;  // pixels of a minimized box that stay visible below its tabs
}

const Class& KelvoUIBox::classTable() {
    using Me = KelvoUIBox;
    static const Class& table =
        define<Me, FlxSpriteGroup>("backend.ui.KelvoUIBox")
            .constructor<double, double, int, int, List<std::string>>({nullptr})
            .constant("CLICK_EVENT", CLICK_EVENT)
            .constant("MINIMIZE_EVENT", MINIMIZE_EVENT)
            .constant("DRAG_EVENT", DRAG_EVENT)
            .constant("DROP_EVENT", DROP_EVENT)
            .field("tabs", &Me::tabs)
            .property("selectedTab", &Me::selectedTab, &Me::set_selectedTab, &Me::selectedTab_)
            .property("selectedIndex", &Me::selectedIndex, &Me::set_selectedIndex)
            .property("selectedName", &Me::selectedName, &Me::set_selectedName)
            .field("bg", &Me::bg)
            .field("selectedStyle", &Me::selectedStyle)
            .field("hoverStyle", &Me::hoverStyle)
            .field("unselectedStyle", &Me::unselectedStyle)
            .field("canMove", &Me::canMove)
            .property("canMinimize", &Me::canMinimize, &Me::set_canMinimize, &Me::canMinimize_)
            .property("isMinimized", &Me::isMinimized, &Me::set_isMinimized, &Me::isMinimized_)
            .field("minimizeOnFocusLost", &Me::minimizeOnFocusLost)
            .field("tabHeight", &Me::tabHeight)
            .field("forceCheckNext", &Me::forceCheckNext)
            .field("broadcastBoxEvents", &Me::broadcastBoxEvents)
            .method("addTab", &Me::addTab)
            .method("getTab", &Me::getTab)
            .method("resize", &Me::resize)
            .method("updateTabs", &Me::updateTabs);
    return table;
}

void KelvoUIBox::init(double x, double y, int width, int height, const List<std::string>& tabs) {
    Widget::init(x, y);
    bg = addRectangle(width, height, FlxColor::BLACK);
    bg->set_alpha(0.6);
    resize(width, height);
    if (tabs)
        for (const std::string& name : tabs) addTab(name);
}

void KelvoUIBox::addTab(const std::optional<std::string>& name) {
    const auto tab = make<KelvoUITab>(name);
    tabs.push(tab);
    add(tab);
    updateTabs();
    if (!selectedTab_) set_selectedTab(tab);
}

Ref<KelvoUITab> KelvoUIBox::getTab(const std::optional<std::string>& name) const {
    const auto found = std::ranges::find(tabs, name, [](const Ref<KelvoUITab>& tab) { return tab->name(); });
    return found == tabs.end() ? nullptr : *found;
}

Ref<KelvoUITab> KelvoUIBox::set_selectedTab(const Ref<KelvoUITab>& tab) { return selectedTab_ = tab; }

int KelvoUIBox::selectedIndex() const { return selectedTab_ ? int(tabs.indexOf(selectedTab_)) : -1; }

int KelvoUIBox::set_selectedIndex(int index) {
    index = std::clamp(index, -1, int(tabs.size()) - 1);
    set_selectedTab(tabs[index]);
    return index;
}

std::optional<std::string> KelvoUIBox::selectedName() const {
    return selectedTab_ ? selectedTab_->name() : std::nullopt;
}

std::optional<std::string> KelvoUIBox::set_selectedName(const std::optional<std::string>& name) {
    if (!name || name->find_first_not_of(" \t\r\n") == std::string::npos) set_selectedTab(nullptr);
    const Ref<KelvoUITab> tab = getTab(name);
    if (!tab) return {};
    set_selectedTab(tab);
    return name;
}

void KelvoUIBox::resize(int width, int height) {
    originalHeight_ = height;
    bg->scale.set(width, height);
    bg->updateHitbox();
    updateTabs();
}

void KelvoUIBox::updateTabs() {
    if (tabs.empty()) return;
    const int width = int(bg->width()) / int(tabs.size());
    for (int i = 0; const Ref<KelvoUITab>& tab : tabs) {
        tab->set_x(x() + i++ * width);
        tab->resize(width, tabHeight);
    }
}

bool KelvoUIBox::set_canMinimize(bool can) {
    set_isMinimized(false);
    return canMinimize_ = can;
}

bool KelvoUIBox::set_isMinimized(bool isMinimized) {
    bg->scale.set_y(isMinimized ? tabHeight + minimizedStrip : originalHeight_);
    bg->updateHitbox();
    if (isMinimized) set_selectedTab(nullptr);
    return isMinimized_ = isMinimized;
}

void KelvoUIBox::update(double elapsed) {
    Widget::update(elapsed);
    lastClick_ += elapsed;
    // The box may have missed the release of the mouse button, if it wasn't updated then. So a button that is
    // up, or was pressed in this very frame, ends the drag.
    const bool isStillHeld = FlxG::mouse->pressed() && !FlxG::mouse->justPressed();
    if (isHeld_ && isStillHeld)
        drag();
    else
        drop();
    if (isDestroyed()) return;

    const bool mustCheck = std::exchange(forceCheckNext, false) || pointerMayHaveChanged();
    const bool hasTabChanged = mustCheck && checkTabs();
    if (isDestroyed()) return;
    if (hasTabChanged)
        tell(MINIMIZE_EVENT);
    else if (selectedTab_ && !isMinimized_)
        selectedTab_->updateMenu(*this, elapsed);
    if (isDestroyed()) return;

    const bool isUsed = FlxG::mouse->states.is(ButtonStates::any, 2) || FlxG::mouse->wheel() != 0;
    if (minimizeOnFocusLost && !isMinimized_ && isUsed && !isPointedAt()) {
        set_isMinimized(true);
        tell(MINIMIZE_EVENT);
    }
}

void KelvoUIBox::drag() {
    if (!canMove) return drop();
    const Ref<FlxPoint> at = pointer()->add(gripX_, gripY_);
    const bool hasMoved = std::abs(at->x() - x()) > 1 || std::abs(at->y() - y()) > 1;
    if (!isDragged_ && !hasMoved) return;
    setPosition(std::round(at->x()), std::round(at->y())); // whole pixels keep the edges sharp
    if (!std::exchange(isDragged_, true)) tell(DRAG_EVENT);
}

void KelvoUIBox::drop() {
    isHeld_ = false;
    if (std::exchange(isDragged_, false)) tell(DROP_EVENT);
}

bool KelvoUIBox::checkTabs() {
    const auto pointed =
        std::ranges::find_if(tabs, [this](const Ref<KelvoUITab>& tab) { return isPointedAt(*tab); });
    const Ref<KelvoUITab> tab = hoveredTab_ = pointed == tabs.end() ? nullptr : *pointed;
    if (!tab) return false;

    const Ref<FlxMouse> mouse = FlxG::mouse;
    if (mouse->justReleased() && canMinimize_ && lastClick_ < quickClick && tab == selectedTab_ &&
        tab == lastTab_) {
        lastClick_ = 0;
        set_isMinimized(!isMinimized_);
        return true;
    }
    if (!mouse->justPressed()) return false;
    isHeld_ = true;
    gripX_ = x() - pointer()->x();
    gripY_ = y() - pointer()->y();
    const bool isNew = tab != selectedTab_;
    if (isNew) set_isMinimized(false);
    lastTab_ = selectedTab_;
    lastClick_ = 0;
    set_selectedTab(tab);
    tell(CLICK_EVENT);
    return isNew;
}

void KelvoUIBox::drawParts() {
    for (const Ref<KelvoUITab>& tab : tabs)
        applyStyle(tab == selectedTab_  ? selectedStyle
                   : tab == hoveredTab_ ? hoverStyle
                                        : unselectedStyle,
                   *tab, *tab->text, alpha());
    Widget::drawParts();
    if (minimizeOnFocusLost && !isMinimized_) coverAll();
    cover(*bg);
    for (const Ref<KelvoUITab>& tab : tabs) cover(*tab);
    if (selectedTab_ && !isMinimized_) selectedTab_->drawMenu(*this);
}

void KelvoUIBox::destroy() {
    tabs = nullptr;
    selectedTab_ = hoveredTab_ = lastTab_ = nullptr;
    Widget::destroy();
}
