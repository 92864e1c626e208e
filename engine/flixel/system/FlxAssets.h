// What the engine brings along itself.
#pragma once

#include "core/core.h"

class Sound;

struct FlxAssets {
    static const Class& classTable();
    // "flixel/sounds/beep" lies inside the program; anything else is the path of a file.
    static Ref<Sound> getSound(const std::string& id);
};
