/*
 * Paints a dial into the sprite's own bitmap, pixel by pixel from a signed distance. The amount is
 * rounded down to a number of steps, and paint() works only when that number differs from
 * `painted_`. Whatever else changes the look therefore has to reset `painted_` first.
 */
#include "flixel/addons/display/FlxPieDial.h"

#include "display/Paint.h"

#include <algorithm>
#include <cmath>
#include <numbers>

template<> const Class& enumTable<FlxPieDialShape>() {
    using enum FlxPieDialShape;
    static const Class& table = defineEnum<FlxPieDialShape>("flixel.addons.display.FlxPieDialShape",
                                                            {{"CIRCLE", Circle}, {"SQUARE", Square}});
    return table;
}

const Class& FlxPieDial::classTable() {
    using Me = FlxPieDial;
    static const Class& table = define<Me, FlxSprite>("flixel.addons.display.FlxPieDial")
                                    .constructor<double, double, int, int, int, FlxPieDialShape, bool, int>(
                                        {-1, 36, FlxPieDialShape::Circle, true, 0})
                                    .property("amount", &Me::amount, &Me::set_amount, &Me::amount_)
                                    .method("replaceColor", &Me::replaceColor);
    return table;
}

void FlxPieDial::init(double x, double y, int radius, int color, int frames, FlxPieDialShape shape,
                      bool clockwise, int innerRadius) {
    FlxSprite::init(x, y);
    radius_ = std::max(1, radius);
    innerRadius_ = innerRadius;
    color_ = color;
    // At least one step, since paint() divides by `steps_`.
    steps_ = std::max(1, frames);
    shape_ = shape;
    clockwise_ = clockwise;
    // The bitmap has to be set before paint(), which returns early without one.
    set_pixels(make<BitmapData>(2 * radius_, 2 * radius_, true, 0));
    paint();
}

void FlxPieDial::set_amount(double amount) {
    // std::clamp would let NaN through, and paint() could not convert it to an int.
    amount_ = std::isnan(amount) ? 0 : std::clamp(amount, 0.0, 1.0);
    paint();
}

FlxSprite* FlxPieDial::replaceColor(int from, int to) {
    if (from == color_) {
        color_ = to;
        // The number of steps is unchanged, so without this reset paint() would return before
        // using the new colour.
        painted_ = -1;
        paint();
    }
    return this;
}

void FlxPieDial::paint() {
    // The small addend makes up for rounding errors. With 100 steps, 0.29 * 100 comes out just
    // below 29 and would otherwise be cut to 28.
    const int steps = int(amount_ * steps_ + 1e-9);
    const Ref<BitmapData> bitmap = pixels();
    if (steps == painted_ || !bitmap) return;
    painted_ = steps;
    Image& image = bitmap->image();
    // The old picture is cleared first, because a smaller amount has to remove pixels.
    std::ranges::fill(image.pixels, 0u);
    bitmap->changed();
    if (steps == 0) return;
    const double radius = radius_, end = 2 * std::numbers::pi * steps / steps_;
    paintShape(image, 0, 0, 2 * radius, 2 * radius, std::uint32_t(color_), [&](double x, double y) {
        x -= radius;
        y -= radius;
        const double far = std::hypot(x, y);
        double outside =
            shape_ == FlxPieDialShape::Circle ? far - radius : std::max(std::fabs(x), std::fabs(y)) - radius;
        // Distances are negative inside the shape. Taking the larger of two keeps only what lies
        // inside both, here the outer shape and the area beyond the hole.
        if (innerRadius_ > 0) outside = std::max(outside, innerRadius_ - far);
        // A full dial has no slice edges. Going on would give a distance near 0 along the line to
        // the top, where start and end meet.
        if (steps == steps_) return outside;
        // The angle of the point, measured from the top in the direction of filling.
        double angle = std::atan2(clockwise_ ? x : -x, -y);
        if (angle < 0) angle += 2 * std::numbers::pi;
        // An angle times `far` is a length along the arc, so slice edges are measured in pixels
        // too. With 9 of 36 steps, `end` is a quarter turn. A point at half a turn is a quarter
        // turn beyond it, and a point at an eighth is inside by an eighth.
        const double beyond = std::min(angle - end, 2 * std::numbers::pi - angle);
        const double slice = angle < end ? -std::min(angle, end - angle) * far : beyond * far;
        return std::max(outside, slice);
    });
}
