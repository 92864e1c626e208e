// A pointer for players without a mouse: a disc that the left stick of a gamepad moves. Its position is its
// centre.
#pragma once

#include "flixel/FlxSprite.h"

class ControllerPointer final : public FlxSprite {
public:
    static const Class& classTable();
    void init();

    // How far the stick is pushed: -1 to 1, and 0 at rest.
    double stickX = 0, stickY = 0;
    bool isMoving() const { return stickX != 0 || stickY != 0; }
    // Moves the pointer for one frame. Uses the first gamepad whose stick isn't at rest.
    void followStick(double elapsed);
    void resetStick() { stickX = stickY = 0; }
};
