// A line that tells players or script authors something in a song. It fades away by itself.
#pragma once

#include "flixel/text/FlxText.h"

class DebugLuaText final : public FlxText {
public:
    static const Class& classTable();
    void init();

    double disableTime = 6; // seconds left; it fades in the last one
    void stay();            // for as long again
    void update(double elapsed) override;
};
