// A sprite that follows another sprite.
#pragma once

#include "flixel/FlxSprite.h"

class AttachedSprite final : public FlxSprite {
public:
    static const Class& classTable();
    // `file` is a picture. If `anim` is given, `file` is a sprite sheet, and `anim` is the prefix of the
    // frame names.
    void init(const std::optional<std::string>& file = {}, const std::optional<std::string>& anim = {},
              const std::optional<std::string>& parentFolder = {}, bool isLooped = false);

    Ref<FlxSprite> sprTracker;
    double xAdd = 0, yAdd = 0, angleAdd = 0, alphaMult = 1;
    bool copyAngle = true, copyAlpha = true, copyVisible = false;

    void update(double elapsed) override;
    void destroy() override;
};
