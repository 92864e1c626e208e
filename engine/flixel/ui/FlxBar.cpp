/*
 * Shows a number as a bar made of plain coloured rectangles. In each update the value is read from
 * the parent, if there is one, and goes through set_value(), which keeps it in the range and calls
 * the callbacks. When drawing, fraction() turns the value into a part of the range, which becomes
 * a length in pixels and then one or two rectangles, depending on the direction. Nothing drawn is
 * kept, so a changed colour, range or direction shows at the next draw.
 */
#include "flixel/ui/FlxBar.h"

#include "flixel/FlxCamera.h"

#include <algorithm>
#include <cmath>

template<> const Class& enumTable<FlxBarFillDirection>() {
    using enum FlxBarFillDirection;
    static const Class& table = defineEnum<FlxBarFillDirection>(
        "flixel.ui.FlxBarFillDirection", {{"LEFT_TO_RIGHT", LeftToRight},
                                          {"RIGHT_TO_LEFT", RightToLeft},
                                          {"TOP_TO_BOTTOM", TopToBottom},
                                          {"BOTTOM_TO_TOP", BottomToTop},
                                          {"HORIZONTAL_INSIDE_OUT", HorizontalInsideOut},
                                          {"HORIZONTAL_OUTSIDE_IN", HorizontalOutsideIn},
                                          {"VERTICAL_INSIDE_OUT", VerticalInsideOut},
                                          {"VERTICAL_OUTSIDE_IN", VerticalOutsideIn}});
    return table;
}

const Class& FlxBar::classTable() {
    using Me = FlxBar;
    // The default arguments repeat those of init() and createFilledBar() in the header, so a
    // change there must be made here too.
    static const Class& table =
        define<Me, FlxSprite>("flixel.ui.FlxBar")
            .constructor<double, double, FlxBarFillDirection, int, int, Value, std::string, double, double,
                         bool>({0, 0, FlxBarFillDirection::LeftToRight, 100, 10, nullptr, "", 0, 100, false})
            .method("createFilledBar", &Me::createFilledBar, {false, -1})
            .method("setRange", &Me::setRange)
            .method("setParent", &Me::setParent)
            .field("parent", &Me::parent)
            .field("parentVariable", &Me::parentVariable)
            .property("min", &Me::min)
            .property("max", &Me::max)
            .property("value", &Me::value, &Me::set_value, &Me::value_)
            .property("percent", &Me::percent, &Me::set_percent)
            .property("numDivisions", &Me::numDivisions, &Me::set_numDivisions, &Me::numDivisions_)
            .field("fillDirection", &Me::fillDirection)
            .field("emptyCallback", &Me::emptyCallback)
            .field("filledCallback", &Me::filledCallback)
            .method("updateBar", &Me::updateBar);
    return table;
}

void FlxBar::init(double x, double y, FlxBarFillDirection direction, int width, int height, Value parent,
                  std::string variable, double min, double max, bool showBorder) {
    FlxSprite::init(x, y);
    // The bar has no picture: this frame only carries the size, at least 1 by 1, from which
    // drawOn() takes its measures.
    auto whole = make<FlxFrame>();
    whole->width = whole->sourceWidth = std::max(1, width);
    whole->height = whole->sourceHeight = std::max(1, height);
    set_frame(whole);
    set_width(frameWidth());
    set_height(frameHeight());
    centerOrigin();
    fillDirection = direction;
    showsBorder_ = showBorder;
    this->parent = parent;
    parentVariable = variable;
    // The range must be set before updateBar(), or the parent's first value would be clamped to
    // the old range of 0 to 100.
    setRange(min, max);
    updateBar();
}

// Only stores the colours, as 0xAARRGGBB, for drawOn() to read. Returns the bar itself so that
// calls can be chained.
FlxBar* FlxBar::createFilledBar(int empty, int fill, bool showBorder, int border) {
    emptyColor_ = empty;
    fillColor_ = fill;
    showsBorder_ = showBorder;
    borderColor_ = border;
    return this;
}

// The highest number is never below the lowest, as std::clamp() requires: setRange(50, 20) gives
// 50 to 50. Setting the old value again moves it into the new range, which can call a callback:
// with the value 80, setRange(0, 50) makes it 50 and calls `filledCallback`.
void FlxBar::setRange(double min, double max) {
    min_ = std::isnan(min) ? 0 : min;
    max_ = std::isnan(max) ? min_ : std::max(min_, max);
    set_value(value_);
}

void FlxBar::setParent(Value parent, std::string variable) {
    this->parent = parent;
    parentVariable = variable;
    updateBar();
}

// Compares after clamping, so a callback comes only when the stored value changes: -5 and then -9
// in a range from 0 both give 0, and `emptyCallback` is called at most once. The new value is
// stored first, so a callback can read it. If both ends of the range are equal, a change calls
// both callbacks.
void FlxBar::set_value(double value) {
    const double old = value_;
    value_ = std::isnan(value) ? min_ : std::clamp(value, min_, max_);
    if (value_ == old) return;
    if (value_ == min_ && emptyCallback) emptyCallback();
    if (value_ == max_ && filledCallback) filledCallback();
}

// An empty or infinite range gives 0, which avoids a division by zero and NaN. The value 30 in the
// range 20 to 60 gives 10 / 40 = 0.25.
double FlxBar::fraction() const {
    const double range = max_ - min_;
    return range > 0 && std::isfinite(range) ? (value_ - min_) / range : 0;
}

// Needs both a parent and a name, else the value stays as it is. The parent's value is clamped and
// can call the callbacks, just like one set by hand.
void FlxBar::updateBar() {
    if (!parent.isNull() && !parentVariable.empty()) set_value(parent.get(parentVariable).toFloat());
}

// While a parent is set, a value set by hand lasts only until the next update.
void FlxBar::update(double elapsed) {
    updateBar();
    FlxSprite::update(elapsed);
}

// Lets go of the parent and of whatever the callbacks hold. Without a parent, a later updateBar()
// does nothing.
void FlxBar::destroy() {
    FlxSprite::destroy();
    parent = nullptr;
    emptyCallback = filledCallback = nullptr;
}

void FlxBar::drawOn(FlxCamera& camera) {
    const Matrix matrix = matrixOn(camera);
    const Tint tint = tintOn(camera);
    const Look look{Texture::white().get(), shader.get(), blend().value_or(BlendMode::Normal)};
    // Draws one rectangle given in the bar's own coordinates. It is cut to the clip rectangle
    // before the matrix places it, so the cut turns and scales with the bar.
    const auto part = [&](double left, double top, double right, double bottom, int color) {
        if (clipRect()) {
            left = std::max(left, clipRect()->x);
            top = std::max(top, clipRect()->y);
            right = std::min(right, clipRect()->x + clipRect()->width);
            bottom = std::min(bottom, clipRect()->y + clipRect()->height);
        }
        // Empty rectangles are common here, such as the filled part at the lowest value. For an
        // alpha of 128 or more the shift gives a negative number, which still differs from 0, so
        // only an alpha of exactly 0 is skipped.
        if (!(left < right && top < bottom) || color >> 24 == 0) return;
        // The colour multiplies the sprite's tint instead of replacing it, so the sprite's own
        // colour and alpha still affect the bar.
        Tint colored = tint;
        colored.red *= float(color >> 16 & 255) / 255;
        colored.green *= float(color >> 8 & 255) / 255;
        colored.blue *= float(color & 255) / 255;
        colored.alpha *= float(color >> 24 & 255) / 255;
        const auto corner = [&](double x, double y, float u, float v) {
            return Corner{matrix.x(float(x), float(y)), matrix.y(float(x), float(y)), u, v};
        };
        const DrawList::Quad quad{corner(left, top, 0, 0), corner(right, top, 1, 0),
                                  corner(right, bottom, 1, 1), corner(left, bottom, 0, 1)};
        if (camera.canSee(quad)) camera.drawList().quad(look, quad, colored);
    };

    const double width = frameWidth(), height = frameHeight(), edge = showsBorder_ ? 1 : 0;
    if (showsBorder_) {
        // The top and bottom lines take the corners and the side lines leave them out, so that a
        // half-transparent border isn't drawn twice there.
        part(0, 0, width, 1, borderColor_);
        part(0, height - 1, width, height, borderColor_);
        part(0, 1, 1, height - 1, borderColor_);
        part(width - 1, 1, width, height - 1, borderColor_);
    }
    // Covers the whole inside, not just the unfilled part, so it shows through a half-transparent
    // fill colour.
    part(edge, edge, width - edge, height - edge, emptyColor_);

    using enum FlxBarFillDirection;
    const bool isHorizontal = fillDirection == LeftToRight || fillDirection == RightToLeft ||
                              fillDirection == HorizontalInsideOut || fillDirection == HorizontalOutsideIn;
    const double length = isHorizontal ? width : height;
    double filled = fraction();
    // Rounds down to whole steps: with 10 divisions, 0.37 becomes 0.3, and the bar looks full only
    // at the very end. The small addition saves numbers that lie just below a step: 0.29 * 100 is
    // slightly less than 29 in doubles and would otherwise give 28.
    if (numDivisions_ > 0) filled = std::floor(filled * numDivisions_ + 1e-9) / numDivisions_;
    // Rounds to whole pixels, with halves going up: 0.25 of 10 pixels is 2.5 and gives 3.
    filled = std::floor(filled * length + 0.5);
    // The length counts the border too, and what falls under the border is cut off here. With a
    // border, 0 to 50 is drawn as 1 to 50, and 0 to 1 isn't drawn.
    const auto fill = [&](double from, double to) {
        from = std::max(from, edge);
        to = std::min(to, length - edge);
        if (isHorizontal)
            part(from, edge, to, height - edge, fillColor_);
        else
            part(edge, from, width - edge, to, fillColor_);
    };
    switch (fillDirection) {
    case LeftToRight:
    case TopToBottom: return fill(0, filled);
    case RightToLeft:
    case BottomToTop: return fill(length - filled, length);
    // Grows from the middle to both ends: 30 of 100 pixels gives 35 to 65.
    case HorizontalInsideOut:
    case VerticalInsideOut: return fill((length - filled) / 2, (length + filled) / 2);
    // Grows from both ends to the middle, so it needs two rectangles: 30 of 100 pixels gives 0 to
    // 15 and 85 to 100.
    case HorizontalOutsideIn:
    case VerticalOutsideIn: fill(0, filled / 2); return fill(length - filled / 2, length);
    }
}
