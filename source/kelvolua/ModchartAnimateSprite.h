// A sprite that a script creates from an animation atlas: a figure made of many pieces. Each animation can
// have its own offset.
#pragma once

#include "flxanimate/KelvoFlxAnimate.h"

class ModchartAnimateSprite final : public KelvoFlxAnimate {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0);

    Map animOffsets; // x and y by animation
    void addOffset(const std::string& name, double x, double y);
    void playAnim(const std::string& name, bool forced = false, bool reverse = false, int startFrame = 0);
};
