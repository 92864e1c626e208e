// A filled circle with an outline.
#pragma once

#include "flixel/FlxSprite.h"

class FlxShapeCircle final : public FlxSprite {
public:
    static const Class& classTable();
    // `lineStyle` is a record of `thickness` and `color`. The outline lies within the radius.
    void init(double x, double y, double radius, Record lineStyle, int fillColor);
};
