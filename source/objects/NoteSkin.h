// Finds the pictures for notes, receptors and splashes.
#pragma once

#include "core/core.h"

class FlxFramesCollection;

struct NoteSkin {
    // Returns a sprite sheet with named frames. Null if there is no such picture. Cached until the screen
    // changes.
    static Ref<FlxFramesCollection> sheet(const std::string& key);
    // Returns the frames of receptors. On pixel stages, these are the cells of a picture in "pixelUI/", in
    // four columns and five rows.
    static Ref<FlxFramesCollection> frames(const std::string& key);
    // Returns the frames of the notes or the holds in a pixel skin. Both are copied into one texture, so that
    // they can share a draw call.
    static Ref<FlxFramesCollection> grid(const std::string& notes, const std::string& holds, bool isHold);
    static bool exists(const std::string& key);
    // Names a picture: the skin, and the suffix of its variant.
    struct Choice {
        std::string skin, variant;
        std::string key() const { return skin + variant; }
    };
    // Finds the picture for a skin, if possible in the variant that the player has chosen. If the skin has no
    // picture, finds the picture of the game's default skin.
    static Choice choose(const std::string& skin);
    // The suffix for the variant that the player has chosen, such as "-buoys".
    static std::string postfix();
    static std::string postfixOf(const std::string& choice);
};
