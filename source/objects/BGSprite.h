// A piece of scenery: a picture or an animated sprite.
#pragma once

#include "flixel/FlxSprite.h"

class BGSprite final : public FlxSprite {
public:
    static const Class& classTable();
    // `animations` are prefixes of frame names in the sprite sheet. The first animation starts immediately
    // and becomes `idleAnim`.
    void init(const std::optional<std::string>& image, double x = 0, double y = 0, double scrollX = 1,
              double scrollY = 1, const List<std::string>& animations = nullptr, bool isLooped = false);

    std::optional<std::string> idleAnim;
    void dance(bool force = false);
};
