// The mouse, available as `FlxG.mouse`.
#pragma once

#include "flixel/FlxBasic.h"
#include "flixel/input/ButtonStates.h"
#include "flixel/math/FlxPoint.h"

class FlxMouse final : public Object {
public:
    static const Class& classTable();
    enum Button { Left = 1, Middle = 2, Right = 3 };

    // The pointer's position in the world, as seen by FlxG.camera, rounded down.
    int x() const;
    int y() const;
    // The pointer's position in the game's picture, whatever the cameras show.
    int screenX() const { return int(screenX_); }
    int screenY() const { return int(screenY_); }
    int deltaScreenX() const { return int(screenX_) - int(lastX_); }
    int deltaScreenY() const { return int(screenY_) - int(lastY_); }
    bool justMoved() const { return deltaScreenX() != 0 || deltaScreenY() != 0; }
    int wheel() const { return wheel_; } // whole steps, positive away from the user

    bool pressed(Button button = Left) const { return states.is(button, 1); }
    bool justPressed(Button button = Left) const { return states.is(button, 2); }
    bool justReleased(Button button = Left) const { return states.is(button, -1); }
    bool released(Button button = Left) const { return states.is(button, 0); }

    bool visible() const { return visible_; }
    void set_visible(bool visible);
    bool useSystemCursor = false; // has no effect, but scripts may set it

    // The pointer's position in pixels from the top left corner of the camera's view at zoom 1. It can be
    // compared with the result of FlxObject::getScreenPosition().
    Ref<FlxPoint> getScreenPosition(Ref<FlxCamera> camera = nullptr, Ref<FlxPoint> result = nullptr) const;
    Ref<FlxPoint> getWorldPosition(Ref<FlxCamera> camera = nullptr, Ref<FlxPoint> result = nullptr) const;
    // Returns whether the pointer is in the object's hit box, as shown by `camera` or else by the object's
    // first camera. For a group, returns whether the pointer is in the hit box of any existing member.
    bool overlaps(Ref<FlxBasic> object, Ref<FlxCamera> camera = nullptr) const;

    void move(double x, double y);
    void turnWheel(int steps) { wheel_ += steps; }
    void endFrame();

    ButtonStates states;

private:
    template<Button button, int state> bool is() const { return states.is(button, state); }

    double screenX_ = 0, screenY_ = 0, lastX_ = 0, lastY_ = 0;
    int wheel_ = 0;
    bool visible_ = true;
};
