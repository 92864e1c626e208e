#include "backend/ui/KelvoUIDropDownMenu.h"

#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "openfl/events/KeyboardEvent.h"

#include <algorithm>
#include <unordered_set>

const Class& KelvoUIDropDownMenu::classTable() {
    using Me = KelvoUIDropDownMenu;
    static const Class& table =
        define<Me, KelvoUIInputText>("backend.ui.KelvoUIDropDownMenu")
            .constructor<double, double, List<std::string>, Function<void(int, std::string)>, double>(
                {nullptr, nullptr, 100})
            .constant("CLICK_EVENT", CLICK_EVENT)
            .property("list", &Me::list, &Me::set_list, &Me::list_)
            .field("button", &Me::button)
            .field("onSelect", &Me::onSelect)
            .property("selectedIndex", &Me::selectedIndex, &Me::set_selectedIndex, &Me::selectedIndex_)
            .property("selectedLabel", &Me::selectedLabel, &Me::set_selectedLabel, &Me::selectedLabel_)
            .field("_curFilter", &Me::_curFilter)
            .field("_itemWidth", &Me::_itemWidth)
            .field("_items", &Me::_items)
            .field("curScroll", &Me::curScroll)
            .field("broadcastDropDownEvent", &Me::broadcastDropDownEvent)
            .method("addOption", &Me::addOption)
            .method("showDropDown", &Me::showDropDown, {true, 0, nullptr})
            .method("clickedOn", &Me::clickedOn)
            .method("update", &Me::update);
    return table;
}

static constexpr int closedHeight = 20;

void KelvoUIDropDownMenu::init(double x, double y, const List<std::string>& list,
                               Function<void(int, std::string)> callback, double width) {
    KelvoUIInputText::init(x, y);
    _itemWidth = width - 2;
    set_fieldWidth(int(width));
    setGraphicSize(width, closedHeight);
    updateHitbox();
    textObj->set_y(textObj->y() + 2);

    button = addPushButton("dropdown_button", 20, 20, behindText->width() + 1);
    onSelect = callback;
    if (list) list_ = list.copy();
    set_selectedIndex(0);
}

void KelvoUIDropDownMenu::addOption(const std::string& option) { list_.push(option); }

List<std::string> KelvoUIDropDownMenu::set_list(const List<std::string>& list) {
    list_ = list ? list.copy() : List<std::string>();
    if (selectedLabel_) set_selectedLabel(selectedLabel_);
    if (isOpen_) showDropDown(false); // update() opens it again, with the new entries
    return list;
}

int KelvoUIDropDownMenu::set_selectedIndex(int index) {
    selectedIndex_ = index >= 0 && std::size_t(index) < list_.size() ? index : -1;
    selectedLabel_ = selectedIndex_ < 0 ? std::nullopt : std::optional(list_[selectedIndex_]);
    set_text(selectedLabel_.value_or(""));
    return selectedIndex_;
}

std::optional<std::string> KelvoUIDropDownMenu::set_selectedLabel(const std::optional<std::string>& label) {
    set_selectedIndex(label ? int(list_.indexOf(*label)) : -1);
    return selectedLabel_;
}

void KelvoUIDropDownMenu::showDropDown(bool shows, int scroll, const List<std::string>& allowedLabels) {
    isOpen_ = shows;
    if (!shows) {
        set_text(selectedLabel_.value_or("")); // discards the typed text
        _curFilter = nullptr;
    }
    const int count = int((allowedLabels ? allowedLabels : list_).size());
    curScroll = std::clamp(scroll, 0, std::max(0, count - 1));
    stackRows(allowedLabels);
}

void KelvoUIDropDownMenu::stackRows(const List<std::string>& allowedLabels) {
    const double top = behindText->y() + behindText->height() + 1;
    double y = top;
    std::size_t rows = 0;
    if (isOpen_) {
        std::unordered_set<std::string_view> allowed;
        if (allowedLabels) allowed.insert(allowedLabels.begin(), allowedLabels.end());
        int hidden = curScroll;
        const double enough = FlxG::height; // later rows would lie below the screen
        for (int index = 0; std::size_t(index) < list_.size() && y < top + enough; ++index) {
            if (allowedLabels && !allowed.contains(*(list_.begin() + index))) continue;
            if (hidden-- > 0) continue;
            y += placeRow(rows++, index, y);
        }
    }
    for (; rows < _items.size(); ++rows) _items[std::ptrdiff_t(rows)]->kill();
    bg->scale.set(bg->scale.x(), isOpen_ ? y - behindText->y() + 2 : closedHeight);
    bg->updateHitbox();
}

double KelvoUIDropDownMenu::placeRow(std::size_t row, int index, double y) {
    if (row == _items.size()) {
        _items.push(make<KelvoUIDropDownItem>(0, 0, _itemWidth));
        add(_items.back());
    }
    const Ref<KelvoUIDropDownItem> item = _items[std::ptrdiff_t(row)];
    if (!item->exists()) item->revive();
    item->set_label(list_[index]);
    item->onClick = [this, index, label = list_[index]] { clickedOn(index, label); };
    item->setPosition(behindText->x(), y);
    return item->height();
}

void KelvoUIDropDownMenu::clickedOn(int index, const std::string& label) {
    set_selectedIndex(index);
    showDropDown(false);
    if (hasFocus()) set_focusOn(nullptr);
    report(CLICK_EVENT, broadcastDropDownEvent, onSelect, index, label);
}

void KelvoUIDropDownMenu::tellChange(const std::string& oldText) {
    _curFilter = List<std::string>();
    for (const std::string& entry : list_)
        if (entry.starts_with(text())) _curFilter.push(entry);
    // If no entry begins with the typed text, show the entries that contain it. This finds "Hey!" in a
    // numbered list, where the entry is "2. Hey!".
    if (_curFilter.empty())
        for (const std::string& entry : list_)
            if (lowerCase(entry).find(lowerCase(text())) != entry.npos) _curFilter.push(entry);
    showDropDown(true, 0, _curFilter);
    KelvoUIInputText::tellChange(oldText);
}

std::optional<std::string> KelvoUIDropDownMenu::typedEntry() const {
    if (!_curFilter || _curFilter.empty()) return {};
    if (curScroll == 0 && _curFilter.contains(text())) return text();
    return text().empty() ? std::nullopt : std::optional(_curFilter[curScroll]);
}

void KelvoUIDropDownMenu::onPlainKey(const Ref<KeyboardEvent>& key) {
    switch (key->keyCode) {
    case FlxKey::UP: return scroll(-1);
    case FlxKey::DOWN: return scroll(1);
    case FlxKey::ENTER:
        if (const auto name = typedEntry()) return clickedOn(int(list_.indexOf(*name)), *name);
        return KelvoUIInputText::onPlainKey(key);
    default: return KelvoUIInputText::onPlainKey(key);
    }
}

void KelvoUIDropDownMenu::scroll(int rows) { showDropDown(true, curScroll + rows, _curFilter); }

void KelvoUIDropDownMenu::focusEnded() {
    showDropDown(false);
    KelvoUIInputText::focusEnded();
}

void KelvoUIDropDownMenu::destroy() {
    onSelect = nullptr;
    KelvoUIInputText::destroy();
}

void KelvoUIDropDownMenu::drawParts() {
    if (isOpen_) coverAll();
    KelvoUIInputText::drawParts();
}

void KelvoUIDropDownMenu::update(double elapsed) {
    KelvoUIInputText::update(elapsed);
    if (isPressed(*button)) {
        button->animation->play("pressed");
        set_focusOn(hasFocus() ? nullptr : this);
    } else if (!FlxG::mouse->pressed()) {
        button->animation->play("normal");
    }
    if (!hasFocus()) return;
    if (!isOpen_) {
        showDropDown();
        // Select the old name, so that typing replaces it. Put the caret in front, so that a long name
        // doesn't scroll.
        set_selectIndex(int(text().size()));
        set_caretIndex(0);
    }
    if (FlxG::mouse->wheel() != 0 && isPointedAt()) scroll(-FlxG::mouse->wheel());
}
