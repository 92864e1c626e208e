// Where notes and receptors find their pictures: a sheet with named frames, or on pixel stages a grid of four
// columns below "pixelUI/".
#pragma once

#include "core/core.h"

class FlxFramesCollection;

struct NoteSkin {
    // Null when there is no such picture. `rows` counts on pixel stages only.
    static Ref<FlxFramesCollection> frames(const std::string& key, int rows);
    static bool exists(const std::string& key);
    // What the player's choice of a skin adds to a skin's name, such as "-future_bold".
    static std::string postfix();
};
