// Where notes, receptors and splashes find their pictures.
#pragma once

#include "core/core.h"

class FlxFramesCollection;

struct NoteSkin {
    // A sheet with named frames, looked for once a screen. Null when there is no such picture.
    static Ref<FlxFramesCollection> sheet(const std::string& key);
    // The same of receptors: on pixel stages a grid of four by five cells below "pixelUI/".
    static Ref<FlxFramesCollection> frames(const std::string& key);
    // The notes or the holds of a pixel skin. Both come from one picture, so that they are drawn together.
    static Ref<FlxFramesCollection> grid(const std::string& notes, const std::string& holds, bool isHold);
    static bool exists(const std::string& key);
    // The skin to show where one is asked for: in the variant that the player has chosen if there is one. The
    // game's own stands in for a skin without a picture.
    struct Choice {
        std::string skin, variant;
        std::string key() const { return skin + variant; }
    };
    static Choice choose(const std::string& skin);
    // What the player's choice of a skin adds to a skin's name, such as "-future_bold".
    static std::string postfix();
    static std::string postfixOf(const std::string& choice);
};
