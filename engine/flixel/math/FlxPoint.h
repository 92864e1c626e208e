// A point, an offset or a pair of factors. If a point is a member of a sprite, the sprite is notified of
// changes.
#pragma once

#include "core/core.h"

class FlxPoint : public Object {
public:
    static const Class& classTable();
    FlxPoint() = default;
    explicit FlxPoint(Object* owner, double x = 0, double y = 0) : Object(owner), x_(x), y_(y) {}
    void init(double x = 0, double y = 0) { set(x, y); }
    // Makes a new point. There is no pool of used ones, so scripts don't have to call put().
    static Ref<FlxPoint> get(double x = 0, double y = 0) { return make<FlxPoint>(x, y); }

    double x() const { return x_; }
    double y() const { return y_; }
    void set_x(double x) { set(x, y_); }
    void set_y(double y) { set(x_, y); }

    FlxPoint* set(double x = 0, double y = 0) {
        const bool changes = x != x_ || y != y_;
        x_ = x;
        y_ = y;
        if (changes) notifyOwner();
        return this;
    }
    FlxPoint* copyFrom(const Ref<FlxPoint>& other) { return set(other->x_, other->y_); }
    Ref<FlxPoint> copyTo(const Ref<FlxPoint>& other) const;
    FlxPoint* add(double x = 0, double y = 0) { return set(x_ + x, y_ + y); }
    FlxPoint* subtract(double x = 0, double y = 0) { return set(x_ - x, y_ - y); }
    FlxPoint* scale(double factor) { return set(x_ * factor, y_ * factor); }
    double distanceTo(const Ref<FlxPoint>& other) const;
    std::string toString() const override;

protected:
    const Class& partClass() const override { return classTable(); }

private:
    double x_ = 0, y_ = 0;
};
