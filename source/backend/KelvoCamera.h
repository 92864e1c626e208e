// The game camera of a screen. It eases toward its target by the time that passes, whatever the frame rate.
#pragma once

#include "flixel/FlxCamera.h"

class KelvoCamera final : public FlxCamera {
public:
    static const Class& classTable();

    void update(double elapsed) override;
    // One step after the target.
    void updateFollowDelta(double elapsed = 0);
    // Any value; 1 covers about two thirds of the way in a sixtieth of a second.
    void set_followLerp(double lerp) override { followLerp_ = lerp; }

private:
    void aimByScreens();
    void aimWithinDeadzone();
    void lookAhead();
};
