// An animation as the files of characters and stages describe it.
#pragma once

#include "backend/NumberPair.h"

class FlxAnimationController;

struct AnimationEntry {
    // Rate and looping where the file says nothing.
    AnimationEntry(const Value& entry, double frameRate, bool isLooped);

    std::string name;
    std::string prefix; // of its frames' names; a symbol or label of an exported animation
    double frameRate;
    bool isLooped;
    List<int> indices; // null: all frames
    std::optional<NumberPair> offset;

    void addTo(FlxAnimationController& animation) const;
};
