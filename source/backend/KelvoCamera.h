// The game camera of a screen. It follows its target smoothly, at the same speed with every frame rate.
#pragma once

#include "flixel/FlxCamera.h"

class KelvoCamera final : public FlxCamera {
public:
    static const Class& classTable();

    void update(double elapsed) override;
    // Moves the camera towards its target, as far as it gets in `elapsed` seconds.
    void updateFollowDelta(double elapsed = 0);
    // May be above 1, unlike in FlxCamera. With 1, the camera covers about two thirds of the distance to its
    // target in 1/60 second.
    void set_followLerp(double lerp) override { followLerp_ = lerp; }

private:
    void aimByScreens();
    void aimWithinDeadzone();
    void lookAhead();
};
