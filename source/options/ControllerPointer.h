// A disc that points at things in place of the mouse, moved by the left stick of a gamepad. Its position is
// its middle.
#pragma once

#include "flixel/FlxSprite.h"

class ControllerPointer final : public FlxSprite {
public:
    static const Class& classTable();
    void init();

    // How far the stick is pushed, -1 to 1; 0 at rest.
    double stickX = 0, stickY = 0;
    bool isMoving() const { return stickX != 0 || stickY != 0; }
    // One frame of the first stick that isn't at rest.
    void followStick(double elapsed);
    void rest() { stickX = stickY = 0; }
};
