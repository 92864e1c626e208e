#include "flixel/math/FlxRect.h"

#include "core/Numbers.h"

const Class& FlxRect::classTable() {
    static const Class& table = define<FlxRect, Object>("flixel.math.FlxRect")
                                    .constructor<double, double, double, double>()
                                    .field("x", &FlxRect::x)
                                    .field("y", &FlxRect::y)
                                    .field("width", &FlxRect::width)
                                    .field("height", &FlxRect::height)
                                    .property("left", &FlxRect::left, &FlxRect::set_left)
                                    .property("right", &FlxRect::right, &FlxRect::set_right)
                                    .property("top", &FlxRect::top, &FlxRect::set_top)
                                    .property("bottom", &FlxRect::bottom, &FlxRect::set_bottom)
                                    .method("set", &FlxRect::set)
                                    .method("copyFrom", &FlxRect::copyFrom)
                                    .method(
                                        "put", +[](FlxRect&) {})
                                    .method(
                                        "putWeak", +[](FlxRect&) {})
                                    .staticMethod("get", &FlxRect::get)
                                    .staticMethod("weak", &FlxRect::get);
    return table;
}

void FlxRect::set_left(double left) {
    width += x - left;
    x = left;
}

void FlxRect::set_top(double top) {
    height += y - top;
    y = top;
}

FlxRect* FlxRect::set(double x, double y, double width, double height) {
    this->x = x;
    this->y = y;
    this->width = width;
    this->height = height;
    return this;
}

FlxRect* FlxRect::copyFrom(const Ref<FlxRect>& other) {
    return set(other->x, other->y, other->width, other->height);
}

std::string FlxRect::toString() const {
    return "(x: " + numberText(x) + " | y: " + numberText(y) + " | w: " + numberText(width) +
           " | h: " + numberText(height) + ")";
}
