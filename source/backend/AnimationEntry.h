// An animation as the files of characters and stages describe it.
#pragma once

#include "core/core.h"

class FlxAnimationController;

struct AnimationEntry {
    // Rate and looping where the file says nothing.
    AnimationEntry(const Value& entry, double frameRate, bool isLooped);

    std::string name;
    std::string prefix; // of its frames' names; a symbol or label of an exported animation
    double frameRate;
    bool isLooped;
    List<int> indices;    // null: all frames
    List<double> offsets; // x and y, as long as the file has them; null: none

    void addTo(FlxAnimationController& animation) const;
};
