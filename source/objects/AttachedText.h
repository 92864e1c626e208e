// A text in the bitmap font that follows a sprite.
#pragma once

#include "objects/Alphabet.h"

class AttachedText final : public Alphabet {
public:
    static const Class& classTable();
    void init(const std::optional<std::string>& text = "", double offsetX = 0, double offsetY = 0,
              bool bold = false, double scale = 1);

    double offsetX = 0, offsetY = 0;
    Ref<FlxSprite> sprTracker;
    bool copyVisible = true, copyAlpha = false;

    void update(double elapsed) override;
    void destroy() override;
};
