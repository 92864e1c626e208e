// Loads sounds by their id, including the one that is part of the engine.
#pragma once

#include "core/core.h"

class Sound;

struct FlxAssets {
    static const Class& classTable();
    // "flixel/sounds/beep" is built into the program. Any other id is the path of a file.
    static Ref<Sound> getSound(const std::string& id);
};
