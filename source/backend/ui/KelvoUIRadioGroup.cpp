/*
 * Shows a window of rows onto a list of labels that may be longer. updateRadioItems() makes the
 * rows that fit, writes the labels from curScroll_ on into them, then marks and places them;
 * changes to the labels, the scroll position or the row limit go through it. checked_ and
 * curScroll_ count labels, so a row's label index is its place in `radios` plus curScroll_. A
 * click selects its row through set_checkedRadio() and is then reported.
 */
#include "backend/ui/KelvoUIRadioGroup.h"

#include "flixel/FlxG.h"
#include "flixel/input/mouse/FlxMouse.h"

#include <algorithm>

const Class& KelvoUIRadioGroup::classTable() {
    using Me = KelvoUIRadioGroup;
    // checkedRadio is registered without a field, because it is worked out from checked_ and
    // curScroll_.
    static const Class& table =
        define<Me, FlxSpriteGroup>("backend.ui.KelvoUIRadioGroup")
            .constructor<double, double, List<std::string>, double, int, bool, int>(
                {nullptr, 25, 0, false, 100})
            .constant("CLICK_EVENT", CLICK_EVENT)
            .property("labels", &Me::labels, &Me::set_labels, &Me::labels_)
            .field("radios", &Me::radios)
            .property("space", &Me::space, &Me::set_space, &Me::space_)
            .property("textWidth", &Me::textWidth, &Me::set_textWidth, &Me::textWidth_)
            .property("maxItems", &Me::maxItems, &Me::set_maxItems, &Me::maxItems_)
            .property("stackHorizontal", &Me::stackHorizontal, &Me::set_stackHorizontal,
                      &Me::stackHorizontal_)
            .property("checked", &Me::checked, &Me::set_checked, &Me::checked_)
            .property("checkedRadio", &Me::checkedRadio, &Me::set_checkedRadio)
            .field("arrowUp", &Me::arrowUp)
            .field("arrowDown", &Me::arrowDown)
            .property("curScroll", &Me::curScroll, &Me::set_curScroll, &Me::curScroll_)
            .field("broadcastRadioGroupEvent", &Me::broadcastRadioGroupEvent)
            .field("onClick", &Me::onClick)
            .method("updateRadioItems", &Me::updateRadioItems);
    return table;
}

void KelvoUIRadioGroup::init(double x, double y, const List<std::string>& labels, double space, int maxItems,
                             bool isHorizontal, int textWidth) {
    Widget::init(x, y);
    // The arrows must exist before set_labels(), because place() moves them. The settings below
    // must be stored by then too, because the rows are built from them.
    arrowUp = addPushButton("arrow_up", 18, 24, 0, "press");
    arrowDown = addPushButton("arrow_down", 18, 24, 0, "press");
    space_ = space;
    textWidth_ = textWidth;
    maxItems_ = maxItems;
    stackHorizontal_ = isHorizontal;
    set_labels(labels);
}

List<std::string> KelvoUIRadioGroup::set_labels(const List<std::string>& labels) {
    labels_ = labels ? labels : List<std::string>();
    updateRadioItems();
    return labels;
}

// An index past the end selects the last label, a negative one selects none. This doesn't call
// onClick.
int KelvoUIRadioGroup::set_checked(int index) {
    checked_ = std::max(-1, std::min(index, int(labels_.size()) - 1));
    showChecked();
    // At least 1, so that the lower bound for std::clamp() can't exceed the upper one.
    const int rows = std::max(1, int(radios.size()));
    // Scrolls no further than needed: with labels 0 to 3 in view, checking label 7 clamps 0 to the
    // range 4 to 7. The result, 4, puts label 7 in the last row.
    if (checked_ >= 0 && !checkedRadio())
        set_curScroll(std::clamp(curScroll_, checked_ - rows + 1, checked_));
    return checked_;
}

void KelvoUIRadioGroup::showChecked() {
    for (int label = curScroll_; const Ref<KelvoUIRadioItem>& row : radios)
        row->set_checked(label++ == checked_);
}

Ref<KelvoUIRadioItem> KelvoUIRadioGroup::checkedRadio() const {
    // For a label out of view, the index lies outside `radios`, and callers count on null then.
    return checked_ < 0 ? nullptr : radios[checked_ - curScroll_];
}

// Null or a row of another group clears the selection. The third row at scroll position 5 selects
// label 7.
Ref<KelvoUIRadioItem> KelvoUIRadioGroup::set_checkedRadio(const Ref<KelvoUIRadioItem>& row) {
    const std::ptrdiff_t place = row ? radios.indexOf(row) : -1;
    set_checked(place < 0 ? -1 : int(place) + curScroll_);
    return checkedRadio();
}

double KelvoUIRadioGroup::set_space(double space) {
    space_ = space;
    place();
    return space;
}

int KelvoUIRadioGroup::set_textWidth(int width) {
    textWidth_ = width;
    for (const Ref<KelvoUIRadioItem>& row : radios) row->text->set_fieldWidth(width);
    place();
    return width;
}

bool KelvoUIRadioGroup::set_stackHorizontal(bool isHorizontal) {
    stackHorizontal_ = isHorizontal;
    place();
    return isHorizontal;
}

int KelvoUIRadioGroup::set_maxItems(int most) {
    maxItems_ = most;
    updateRadioItems();
    return most;
}

int KelvoUIRadioGroup::set_curScroll(int label) {
    // May be out of range until updateRadioItems() limits it, so return the field and not the
    // argument.
    curScroll_ = label;
    updateRadioItems();
    return curScroll_;
}

int KelvoUIRadioGroup::lastScroll() const {
    return maxItems_ < 1 ? 0 : std::max(0, int(labels_.size()) - maxItems_);
}

void KelvoUIRadioGroup::updateRadioItems() {
    // With 10 labels and a limit of 4, lastScroll() is 6 and 4 rows remain. It never exceeds the
    // number of labels, so the unsigned subtraction can't wrap.
    const std::size_t rows = labels_.size() - std::size_t(lastScroll());
    while (radios.size() > rows) {
        const Ref<KelvoUIRadioItem> row = radios.pop();
        remove(row, true);
        row->destroy();
    }
    while (radios.size() < rows) radios.push(addRow());

    // The list may have become shorter. With 3 labels left, a checked index of 4 becomes 2; with
    // none left, it becomes -1. Both must be limited before the rows are filled.
    curScroll_ = std::clamp(curScroll_, 0, lastScroll());
    checked_ = std::min(checked_, int(labels_.size()) - 1);
    for (int label = curScroll_; const Ref<KelvoUIRadioItem>& row : radios) row->set_label(labels_[label++]);
    showChecked();
    place();
}

Ref<KelvoUIRadioItem> KelvoUIRadioGroup::addRow() {
    const auto row = make<KelvoUIRadioItem>(0, 0, "", textWidth_);
    // Captures a plain pointer, because the row holds this callback and a Ref to itself would keep
    // it alive. Selecting comes first, so that onClick sees the new selection.
    row->onClick = [this, row = row.get()] {
        set_checkedRadio(row);
        report(CLICK_EVENT, broadcastRadioGroupEvent, onClick);
    };
    add(row);
    return row;
}

void KelvoUIRadioGroup::place() {
    for (int i = 0; const Ref<KelvoUIRadioItem>& row : radios) {
        // With a space of 25 and a text width of 100, rows start at 0, 25, 50 vertically, or at 0,
        // 125, 250 horizontally.
        const double way = i++ * (stackHorizontal_ ? space_ + textWidth_ : space_);
        row->setPosition(x() + (stackHorizontal_ ? way : 0), y() + (stackHorizontal_ ? 0 : way));
    }
    const double below = y() + (stackHorizontal_ ? 25 : space_ * double(radios.size()));
    arrowUp->setPosition(x(), below);
    arrowDown->setPosition(x() + arrowUp->width() + 8, below);
    for (const Ref<FlxSprite>& arrow : {arrowUp, arrowDown}) {
        const int end = arrow == arrowUp ? 0 : lastScroll();
        arrow->set_exists(lastScroll() > 0);
        // Dims the arrow that can't scroll any further. The group's own alpha is a factor, so that
        // a faded group keeps faded arrows.
        arrow->set_alpha(alpha() * (curScroll_ == end ? 0.4 : 1));
    }
}

void KelvoUIRadioGroup::update(double elapsed) {
    Widget::update(elapsed);
    // A callback during Widget::update() may have destroyed the group, and destroy() sets the
    // arrows to null.
    if (isDestroyed() || lastScroll() == 0) return;
    const Ref<FlxMouse> mouse = FlxG::mouse;
    if (mouse->wheel() != 0 && isPointedAt(*this)) set_curScroll(curScroll_ - mouse->wheel());
    for (const Ref<FlxSprite>& arrow : {arrowUp, arrowDown}) {
        const int way = arrow == arrowUp ? -1 : 1;
        if (!mouse->pressed()) arrow->animation->play("normal");
        // At either end the clamped position equals the current one, so the rows aren't filled
        // again for nothing.
        if (!isPressed(*arrow) || std::clamp(curScroll_ + way, 0, lastScroll()) == curScroll_) continue;
        set_curScroll(curScroll_ + way);
        arrow->animation->play("press");
    }
}

void KelvoUIRadioGroup::destroy() {
    onClick = nullptr;
    radios = nullptr;
    arrowUp = arrowDown = nullptr;
    Widget::destroy();
}
