// A picture that is repeated endlessly along `repeatAxes`.
#pragma once

#include "flixel/FlxSprite.h"

// Overrides the visibility test as well as the drawing of a sprite, because the repeated picture
// reaches beyond the rectangle of a single copy.
class FlxBackdrop final : public FlxSprite {
public:
    static const Class& classTable();
    void init(Value graphic = {}, FlxAxes repeatAxes = FlxAxes::XY, double spacingX = 0, double spacingY = 0);

    FlxAxes repeatAxes = FlxAxes::XY;
    FlxPoint spacing{this};

    bool isOnScreen(Ref<FlxCamera> camera = nullptr) override;

protected:
    void drawOn(FlxCamera& camera) override;
};
