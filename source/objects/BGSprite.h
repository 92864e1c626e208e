// A piece of scenery: a still picture, or one with animations.
#pragma once

#include "flixel/FlxSprite.h"

class BGSprite final : public FlxSprite {
public:
    static const Class& classTable();
    // Each animation has the name of its frames in the sheet; the first one plays.
    void init(const std::optional<std::string>& image, double x = 0, double y = 0, double scrollX = 1,
              double scrollY = 1, const List<std::string>& animations = nullptr, bool isLooped = false);

    std::optional<std::string> idleAnim;
    void dance(bool force = false);
};
