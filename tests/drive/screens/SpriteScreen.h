// A white square that moves to the right by 120 pixels a second.
#pragma once

#include "flixel/FlxSprite.h"
#include "flixel/FlxState.h"

class SpriteScreen final : public FlxState {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0);
    void create() override;
    Ref<FlxSprite> sprite;

private:
    double x_ = 0, y_ = 0;
};
