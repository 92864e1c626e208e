// Something with a place, a size and a motion. Positions grow right and down, in game pixels.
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
    // False: velocity and the like do nothing.
    bool moves() const { return moves_; }
    virtual void set_moves(bool moves) { moves_ = moves; }

    // In pixels a second.
    FlxPoint velocity{this}, acceleration{this}, drag{this}, maxVelocity{this, 10000, 10000};
    double angularVelocity = 0, angularAcceleration = 0, angularDrag = 0, maxAngular = 10000;
    // How much of the camera's scroll it follows.
    FlxPoint scrollFactor{this, 1, 1};
    // Null: as the camera has it.
    std::optional<bool> pixelPerfectPosition;

    void setPosition(double x = 0, double y = 0);
    void setSize(double width, double height);
    // These fill and return `result` when it is given.
    Ref<FlxPoint> getPosition(Ref<FlxPoint> result = nullptr) const;
    Ref<FlxPoint> getMidpoint(Ref<FlxPoint> result = nullptr) const;
    virtual Ref<FlxPoint> getScreenPosition(Ref<FlxPoint> result = nullptr,
                                            Ref<FlxCamera> camera = nullptr) const;
    // Left and top edge inside, right and bottom outside.
    bool overlaps(Ref<FlxBasic> other, bool inScreenSpace = false, Ref<FlxCamera> camera = nullptr);
    bool overlapsPoint(Ref<FlxPoint> point, bool inScreenSpace = false, Ref<FlxCamera> camera = nullptr);
    virtual FlxObject* screenCenter(FlxAxes axes = FlxAxes::XY);
    virtual bool isOnScreen(Ref<FlxCamera> camera = nullptr);
    virtual void reset(double x, double y);

    void update(double elapsed) override;

protected:
    void updateMotion(double elapsed);
    // The upper left corner on a camera's view, before its zoom.
    struct Place {
        double x, y;
    };
    Place placeOn(const FlxCamera& camera) const;

private:
    double x_ = 0, y_ = 0, width_ = 0, height_ = 0, angle_ = 0;
    bool moves_ = true;
};
