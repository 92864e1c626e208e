// Where notes, receptors and splashes find their pictures.
#pragma once

#include "core/core.h"

class FlxFramesCollection;

struct NoteSkin {
    // A sheet with named frames, looked for once a screen. Null when there is no such picture.
    static Ref<FlxFramesCollection> sheet(const std::string& key);
    // The same of notes and receptors: on pixel stages a grid of four columns below "pixelUI/".
    static Ref<FlxFramesCollection> frames(const std::string& key, int rows);
    static bool exists(const std::string& key);
    // What the player's choice of a skin adds to a skin's name, such as "-future_bold".
    static std::string postfix();
};
