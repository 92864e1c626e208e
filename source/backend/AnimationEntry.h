// An animation, as character and stage files describe it.
#pragma once

#include "core/core.h"

class FlxAnimationController;

struct AnimationEntry {
    // `frameRate` and `isLooped` are the defaults for entries that don't set them.
    AnimationEntry(const Value& entry, double frameRate, bool isLooped);

    std::string name;
    // What the frame names in a sprite sheet begin with, or a symbol of an animation atlas.
    std::string prefix;
    double frameRate;
    bool isLooped;
    List<int> indices;    // null: all frames
    List<double> offsets; // x and y; may be shorter, as in the file; null: none

    void addTo(FlxAnimationController& animation) const;
};
