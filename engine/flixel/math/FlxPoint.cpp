#include "flixel/math/FlxPoint.h"

#include "core/Numbers.h"

#include <cmath>

const Class& FlxPoint::classTable() {
    static const Class& table = define<FlxPoint, Object>("flixel.math.FlxPoint")
                                    .constructor<double, double>()
                                    .property("x", &FlxPoint::x, &FlxPoint::set_x, &FlxPoint::x_)
                                    .property("y", &FlxPoint::y, &FlxPoint::set_y, &FlxPoint::y_)
                                    .method("set", &FlxPoint::set)
                                    .method("copyFrom", &FlxPoint::copyFrom)
                                    .method("copyTo", &FlxPoint::copyTo)
                                    .method("add", &FlxPoint::add)
                                    .method("subtract", &FlxPoint::subtract)
                                    .method("scale", &FlxPoint::scale)
                                    .method("distanceTo", &FlxPoint::distanceTo)
                                    .method(
                                        "put", +[](FlxPoint&) {})
                                    .method(
                                        "putWeak", +[](FlxPoint&) {})
                                    .staticMethod("get", &FlxPoint::get)
                                    .staticMethod("weak", &FlxPoint::get);
    return table;
}

Ref<FlxPoint> FlxPoint::copyTo(const Ref<FlxPoint>& other) const {
    const Ref<FlxPoint> target = other ? other : get();
    target->set(x_, y_);
    return target;
}

double FlxPoint::distanceTo(const Ref<FlxPoint>& other) const {
    return std::hypot(other->x_ - x_, other->y_ - y_);
}

std::string FlxPoint::toString() const { return "(x: " + numberText(x_) + " | y: " + numberText(y_) + ")"; }
