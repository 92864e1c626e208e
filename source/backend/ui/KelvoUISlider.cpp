/*
 * Turns a pointer position on a bar into a number between two limits, and a number back into a
 * handle position. update() decides whether a drag is going on, drag() converts the position and
 * reports, and set_value() limits the number, shows it and moves the handle. The number is kept
 * unrounded, while the texts, the handle and `onChange` use rounded(). set_value() itself doesn't
 * call `onChange`, so setting it from code is silent.
 */
#include "backend/ui/KelvoUISlider.h"

#include "core/Numbers.h"
#include "flixel/FlxG.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/math/FlxMath.h"
#include "flixel/text/FlxText.h"

const Class& KelvoUISlider::classTable() {
    using Me = KelvoUISlider;
    // The constructor defaults repeat those of init() in the header, so change both together.
    static const Class& table =
        define<Me, FlxSpriteGroup>("backend.ui.KelvoUISlider")
            .constructor<double, double, Function<void(double)>, double, double, double, double, int, int>(
                {0, 0, nullptr, 0, -999, 999, 200, -1, int(0xFFAAAAAA)})
            .constant("CHANGE_EVENT", CHANGE_EVENT)
            .field("bar", &Me::bar)
            .field("minText", &Me::minText)
            .field("maxText", &Me::maxText)
            .field("valueText", &Me::valueText)
            .field("handle", &Me::handle)
            .field("labelText", &Me::labelText)
            .property("value", &Me::value, &Me::set_value, &Me::value_)
            .field("onChange", &Me::onChange)
            .property("min", &Me::min, &Me::set_min, &Me::min_)
            .property("max", &Me::max, &Me::set_max, &Me::max_)
            .property("decimals", &Me::decimals, &Me::set_decimals, &Me::decimals_)
            .property("label", &Me::label, &Me::set_label)
            .field("movingHandle", &Me::movingHandle)
            .field("forceNextUpdate", &Me::forceNextUpdate)
            .field("broadcastSliderEvent", &Me::broadcastSliderEvent)
            .method("_updatePositions", &Me::_updatePositions)
            .method("_updateHandleX", &Me::_updateHandleX)
            .method("update", &Me::update);
    return table;
}

void KelvoUISlider::init(double x, double y, Function<void(double)> callback, double value, double min,
                         double max, double width, int mainColor, int handleColor) {
    Widget::init(x, y);
    onChange = callback;
    const auto addText = [&](double width, int color) {
        const auto text = make<FlxText>(0, 0, width, "", 8);
        text->set_alignment(TextAlign::Center);
        text->set_color(color);
        add(text);
        return text;
    };
    // All parts must exist before the setters below run, because these write the texts and move
    // the handle along the bar.
    bar = addRectangle(width, 5, mainColor);
    minText = addText(80, mainColor);
    maxText = addText(80, mainColor);
    valueText = addText(80, handleColor);
    labelText = addText(width, -1);
    handle = addRectangle(5, 15, handleColor);
    // The limits come before the value, because set_value() clamps to them.
    set_min(min);
    set_max(max);
    set_value(value);
    _updatePositions();
}

double KelvoUISlider::rounded(double value) const { return FlxMath::roundDecimal(value, decimals_); }

double KelvoUISlider::set_value(double value) {
    value_ = std::max(min_, std::min(value, max_));
    valueText->set_text(numberText(rounded(value_)));
    _updateHandleX();
    return value_;
}

double KelvoUISlider::set_min(double min) {
    // Moves the maximum first if it would be too low, so that min_ stays at or below max_. The two
    // setters can't call each other endlessly: the old minimum is below the new maximum, so
    // set_max() doesn't call back.
    if (max_ < min) set_max(min);
    min_ = min;
    minText->set_text(numberText(rounded(min)));
    _updateHandleX();
    return min;
}

double KelvoUISlider::set_max(double max) {
    if (min_ > max) set_min(max);
    max_ = max;
    maxText->set_text(numberText(rounded(max)));
    _updateHandleX();
    return max;
}

int KelvoUISlider::set_decimals(int decimals) {
    decimals_ = decimals;
    // Setting the same numbers again rewrites the three texts with the new rounding. `onChange` is
    // then called directly, without an event for the screen, because the number it receives may
    // differ now.
    set_min(min_);
    set_max(max_);
    set_value(value_);
    if (onChange) onChange(rounded(value_));
    return decimals;
}

std::string KelvoUISlider::label() const { return labelText->text(); }

std::string KelvoUISlider::set_label(const std::string& label) {
    labelText->set_text(label);
    _updatePositions();
    return label;
}

// Centers the outer texts on the ends of the bar, and the value and the label on its middle. Call
// it after the bar or the label has changed.
void KelvoUISlider::_updatePositions() {
    const double middle = bar->x() + bar->width() / 2;
    minText->set_x(bar->x() - minText->width() / 2);
    maxText->set_x(bar->x() + bar->width() - maxText->width() / 2);
    valueText->set_x(middle - valueText->width() / 2);
    labelText->set_x(middle - labelText->width() / 2);
    // A label pushes the bar down to make room. The lines below start from the bar's y, so they
    // must come later.
    if (!labelText->text().empty()) bar->set_y(labelText->y() + 24);
    for (const Ref<FlxText>& text : {minText, maxText, valueText}) text->set_y(bar->y() + 12);
    // A bar 5 high and a handle 15 high give -5, so the handle sticks out equally above and below.
    handle->set_y(bar->y() + (bar->height() - handle->height()) / 2);
    _updateHandleX();
}

void KelvoUISlider::_updateHandleX() {
    // Equal limits would mean a division by 0. With limits of 0 and 10 and a bar of 200, the value
    // 5 gives 100; half the handle's width is then taken off to center it there.
    const double way = min_ == max_ ? 0 : FlxMath::remapToRange(rounded(value_), min_, max_, 0, bar->width());
    handle->set_x(bar->x() - handle->width() / 2 + way);
}

void KelvoUISlider::update(double elapsed) {
    Widget::update(elapsed);
    // Stop dragging even if the slider wasn't updated when the mouse button was released. In the frame in
    // which the button is released, the handle still follows the last movement.
    if (!FlxG::mouse->pressed() && !FlxG::mouse->justReleased()) movingHandle = false;
    // A press on the bar counts too, so the handle jumps to the pointer and can be dragged on from
    // there.
    if (isPressed(*bar) || isPressed(*handle)) movingHandle = true;
    // The exchange stands first so that it runs in each update, which makes a request last for one
    // frame even if nothing is being dragged.
    const bool mustLook = std::exchange(forceNextUpdate, false) || pointerMayHaveChanged();
    if (movingHandle && mustLook) drag();
}

void KelvoUISlider::drag() {
    // False in the frame of the release, so this call is the last one of the drag.
    movingHandle = FlxG::mouse->pressed();
    const double last = rounded(value_);
    // On a bar of 200 with limits of 0 and 10, a pointer 50 from the left gives 2.5. Beyond the
    // ends the result leaves the limits, and set_value() clamps it.
    set_value(FlxMath::remapToRange(pointerFrom(*bar)->x(), 0, bar->width(), min_, max_));
    if (onChange && value_ != last) report(CHANGE_EVENT, broadcastSliderEvent, onChange, rounded(value_));
}

void KelvoUISlider::destroy() {
    // Dropped before the base class cleans up, so that nothing there can still call it.
    onChange = nullptr;
    Widget::destroy();
}
