/*
 * Keeps a number and the text in a field in step with each other. set_value() limits, rounds and
 * shows the number, and the setters for the limits, decimals and percent all end in it. Typing
 * changes only the text: _updateValue() reads it back when the focus ends or a button is pressed,
 * and _internalOnChange() then reports it. Setting the value from code doesn't report it.
 */
#include "backend/ui/KelvoUINumericStepper.h"

#include "core/Numbers.h"
#include "flixel/FlxG.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/math/FlxMath.h"
#include "std/EReg.h"

#include <algorithm>
#include <charconv>
#include <cmath>

const Class& KelvoUINumericStepper::classTable() {
    using Me = KelvoUINumericStepper;
    // The constructor defaults repeat those of init() in the header, so change both together.
    static const Class& table =
        define<Me, KelvoUIInputText>("backend.ui.KelvoUINumericStepper")
            .constructor<double, double, double, double, double, double, int, int, bool>(
                {0, 0, 1, 0, -999, 999, 0, 60, false})
            .constant("CHANGE_EVENT", CHANGE_EVENT)
            .field("step", &Me::step)
            .property("value", &Me::value, &Me::set_value, &Me::value_)
            .property("min", &Me::min, &Me::set_min, &Me::min_)
            .property("max", &Me::max, &Me::set_max, &Me::max_)
            .property("decimals", &Me::decimals, &Me::set_decimals, &Me::decimals_)
            .property("isPercent", &Me::isPercent, &Me::set_isPercent, &Me::isPercent_)
            .field("buttonPlus", &Me::buttonPlus)
            .field("buttonMinus", &Me::buttonMinus)
            .field("onValueChange", &Me::onValueChange)
            .field("broadcastStepperEvent", &Me::broadcastStepperEvent)
            .method("_updateFilter", &Me::_updateFilter)
            .method("_updateValue", &Me::_updateValue)
            .method("_internalOnChange", &Me::_internalOnChange)
            .method("update", &Me::update);
    return table;
}

static constexpr int buttonSize = 16;

void KelvoUINumericStepper::init(double x, double y, double step, double value, double min, double max,
                                 int decimals, int width, bool isPercent) {
    KelvoUIInputText::init(x, y, width);
    set_fieldWidth(int(behindText->width()) + 2);
    this->step = step;
    // Written directly, because each setter would call set_value() while other settings are still
    // missing. _updateFilter() reads these fields, so it comes after them.
    min_ = min;
    max_ = max;
    decimals_ = decimals;
    isPercent_ = isPercent;
    _updateFilter();

    buttonPlus = addPushButton("stepper_plus", buttonSize, buttonSize, fieldWidth());
    buttonMinus = addPushButton("stepper_minus", buttonSize, buttonSize, fieldWidth() + buttonSize);
    set_value(value);
}

// The given width includes both buttons: 60 leaves 60 - 32 + 2 = 30 for the field. The height is
// always that of a button.
void KelvoUINumericStepper::setGraphicSize(double width, double /*height*/) {
    KelvoUIInputText::setGraphicSize(width - 2 * buttonSize + 2, buttonSize); // the rest is for the buttons
}

// The pattern matches what may not be typed, so adding a character to `others` allows it. With 2
// decimals, a minimum of 0 and no percent, it is [^0-9.,]*.
void KelvoUINumericStepper::_updateFilter() {
    std::string others;
    if (decimals_ > 0) others += ".,"; // some keypads type a comma
    if (isPercent_) others += '%';
    if (min_ < 0) others += "\\-";
    set_customFilterPattern(make<EReg>("[^0-9" + others + "]*", "g"));
}

std::string KelvoUINumericStepper::shownValue() const {
    // Don't use an exponent, because users couldn't type the "e".
    const double number = isPercent_ ? FlxMath::roundDecimal(value_ * 100, std::max(0, decimals_)) : value_;
    // Enough for any finite double: the largest has 309 digits, and tiny ones need a few hundred
    // zeros after the point.
    char digits[400];
    const auto [end, error] = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed);
    return std::string(digits, end) + (isPercent_ ? "%" : "");
}

double KelvoUINumericStepper::set_min(double min) {
    min_ = min;
    // A minimum above the maximum takes the maximum along. The filter must follow, because it
    // allows the minus sign only if the minimum is below 0.
    if (min_ > max_) max_ = min_;
    _updateFilter();
    set_value(value_);
    return min;
}

double KelvoUINumericStepper::set_max(double max) {
    max_ = max;
    if (max_ < min_) min_ = max_;
    _updateFilter();
    set_value(value_);
    return max;
}

int KelvoUINumericStepper::set_decimals(int decimals) {
    decimals_ = decimals;
    _updateFilter();
    set_value(value_);
    return decimals;
}

bool KelvoUINumericStepper::set_isPercent(bool isPercent) {
    // Turning percent on keeps the value, so that 0.5 is shown as 50%. Turning it off keeps the shown number,
    // so that 50% becomes 50.
    const double value = isPercent_ && !isPercent ? value_ * 100 : value_;
    // The number above needed the old flag; the filter and shownValue() need the new one.
    isPercent_ = isPercent;
    _updateFilter();
    set_value(value);
    return isPercent;
}

double KelvoUINumericStepper::set_value(double value) {
    if (!std::isfinite(value)) value = 0;
    // If init() got a minimum above the maximum, the minimum wins; std::clamp() would be undefined
    // then.
    value_ = FlxMath::roundDecimal(std::max(min_, std::min(max_, value)), std::max(0, decimals_));
    set_text(shownValue());
    return value_;
}

// Sets the value to the typed number.
void KelvoUINumericStepper::_updateValue() {
    // Makes the text readable for parseFloat(): "1,5%" becomes "1.5", and of several points only
    // the first stays, so "1.2.3" becomes "1.23".
    std::string number = text();
    std::erase(number, '%');
    std::ranges::replace(number, ',', '.');
    // A minus sign after the first character removes all of them: "5-3" is read as 53.
    if (number.find('-', 1) != std::string::npos) std::erase(number, '-');
    if (const auto point = std::ranges::find(number, '.'); point != number.end())
        number.erase(std::remove(point + 1, number.end(), '.'), number.end());
    const double typed = parseFloat(number);
    // An empty field means 0. If 0 isn't allowed, the value stays.
    const bool isEmpty = std::isnan(typed), takesZero = min_ <= 0 && max_ >= 0;
    // NaN survives the division and becomes 0 in set_value(). With limits of 1 to 10, an emptied
    // field shows its old value again.
    set_value(isEmpty && !takesZero ? value_ : isPercent_ ? typed / 100 : typed);
}

// Makes the text equal to shownValue() again, so that focusEnded() finds no edit and reports
// nothing.
void KelvoUINumericStepper::dropTyped() { set_text(shownValue()); }

void KelvoUINumericStepper::focusEnded() {
    if (text() != shownValue()) { // the user has edited it
        _updateValue();
        _internalOnChange();
    }
    KelvoUIInputText::focusEnded();
}

void KelvoUINumericStepper::_internalOnChange() {
    report(CHANGE_EVENT, broadcastStepperEvent, onValueChange);
}

void KelvoUINumericStepper::update(double elapsed) {
    KelvoUIInputText::update(elapsed);
    for (const Ref<FlxSprite>& button : {buttonPlus, buttonMinus}) {
        if (!isPressed(*button)) {
            // Wait for the release, so that the button keeps its pressed picture while the mouse
            // button is held.
            if (!FlxG::mouse->pressed()) button->animation->play("normal");
            continue;
        }
        button->animation->play("pressed");
        _updateValue(); // start from the typed number, if there is one
        // The text already matches the value here, so a focusEnded() call finds no edit and
        // doesn't report a second time. With 3 as the value, 7 typed and a step of 1, plus gives
        // 8.
        set_focusOn(nullptr);
        set_value(value_ + (button == buttonPlus ? step : -step));
        return _internalOnChange();
    }
}

void KelvoUINumericStepper::destroy() {
    onValueChange = nullptr;
    KelvoUIInputText::destroy();
}
