// An animation, as character and stage files describe it.
#pragma once

#include "core/core.h"

class FlxAnimationController;

struct AnimationEntry {
    // `frameRate` and `isLooped` are the defaults for entries that don't set them.
    AnimationEntry(const Value& entry, double frameRate, bool isLooped);

    std::string name;
    // The start of the frame names in a sprite sheet, or the name of a symbol in an animation atlas.
    std::string prefix;
    double frameRate;
    bool isLooped;
    List<int> indices;    // null: all frames
    List<double> offsets; // x and y; null if there are none; a broken file may have fewer numbers

    void addTo(FlxAnimationController& animation) const;
};
