// An object with a position, a size and a velocity. X grows to the right and Y downwards, in game pixels.
#pragma once

#include "flixel/FlxBasic.h"
#include "flixel/math/FlxPoint.h"
#include "flixel/util/FlxAxes.h"

class FlxObject : public FlxBasic {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, double width = 0, double height = 0);

    virtual double x() const { return x_; }
    virtual void set_x(double x) { x_ = x; }
    virtual double y() const { return y_; }
    virtual void set_y(double y) { y_ = y; }
    virtual double width() const { return width_; }
    virtual void set_width(double width) { width_ = width; }
    virtual double height() const { return height_; }
    virtual void set_height(double height) { height_ = height; }
    double angle() const { return angle_; }
    virtual void set_angle(double angle) { angle_ = angle; }
    // When this is false, velocity, acceleration and drag have no effect.
    bool moves() const { return moves_; }
    virtual void set_moves(bool moves) { moves_ = moves; }

    // Based on pixels and seconds: a velocity, for example, is in pixels per second. Angular values use
    // degrees instead of pixels.
    FlxPoint velocity{this}, acceleration{this}, drag{this}, maxVelocity{this, 10000, 10000};
    double angularVelocity = 0, angularAcceleration = 0, angularDrag = 0, maxAngular = 10000;
    // How much the object moves when the camera scrolls: 1 like the world, 0 not at all.
    FlxPoint scrollFactor{this, 1, 1};
    // Whether the position is rounded down to whole pixels for drawing. Null: the camera's pixelPerfectRender
    // decides.
    std::optional<bool> pixelPerfectPosition;

    void setPosition(double x = 0, double y = 0);
    void setSize(double width, double height);
    // These three functions store a point in `result` and return it. If `result` is null, they return a new
    // one.
    Ref<FlxPoint> getPosition(Ref<FlxPoint> result = nullptr) const;
    Ref<FlxPoint> getMidpoint(Ref<FlxPoint> result = nullptr) const;
    virtual Ref<FlxPoint> getScreenPosition(Ref<FlxPoint> result = nullptr,
                                            Ref<FlxCamera> camera = nullptr) const;
    // With `inScreenSpace`, these two functions compare positions as `camera` shows them, so that scroll
    // factors matter. Without it, they compare positions in the world.
    bool overlaps(Ref<FlxBasic> other, bool inScreenSpace = false, Ref<FlxCamera> camera = nullptr);
    // A point on the left or top edge is inside the hit box, a point on the right or bottom edge is outside.
    bool overlapsPoint(Ref<FlxPoint> point, bool inScreenSpace = false, Ref<FlxCamera> camera = nullptr);
    virtual FlxObject* screenCenter(FlxAxes axes = FlxAxes::XY);
    virtual bool isOnScreen(Ref<FlxCamera> camera = nullptr);
    virtual void reset(double x, double y);

    void update(double elapsed) override;

protected:
    void updateMotion(double elapsed);
    // The top left corner, in pixels from the top left corner of the camera's view at zoom 1.
    struct Place {
        double x, y;
    };
    Place placeOn(const FlxCamera& camera) const;

private:
    double x_ = 0, y_ = 0, width_ = 0, height_ = 0, angle_ = 0;
    bool moves_ = true;
};
