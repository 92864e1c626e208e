// A rectangle. Changing an edge, such as `left`, doesn't move the opposite one.
#pragma once

#include "core/core.h"

class FlxRect : public Object {
public:
    static const Class& classTable();
    FlxRect() = default;
    explicit FlxRect(Object* owner) : Object(owner) {}
    void init(double x = 0, double y = 0, double width = 0, double height = 0) { set(x, y, width, height); }
    // Makes a new rectangle. There is no pool of used ones, so scripts don't have to call put().
    static Ref<FlxRect> get(double x = 0, double y = 0, double width = 0, double height = 0) {
        return make<FlxRect>(x, y, width, height);
    }

    double x = 0, y = 0, width = 0, height = 0;

    double left() const { return x; }
    double right() const { return x + width; }
    double top() const { return y; }
    double bottom() const { return y + height; }
    void set_left(double left);
    void set_right(double right) { width = right - x; }
    void set_top(double top);
    void set_bottom(double bottom) { height = bottom - y; }

    FlxRect* set(double x = 0, double y = 0, double width = 0, double height = 0);
    FlxRect* copyFrom(const Ref<FlxRect>& other);
    std::string toString() const override;

protected:
    const Class& partClass() const override { return classTable(); }
};
