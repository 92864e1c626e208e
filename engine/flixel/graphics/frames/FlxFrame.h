// One picture of a sheet. Never changes; shared by all sprites that show it.
#pragma once

#include "flixel/graphics/FlxGraphic.h"

class FlxFrame final : public Object {
public:
    static const Class& classTable();

    std::string name;
    Ref<FlxGraphic> parent;
    // Where it lies on the sheet, cut to the sheet, in the size that it has there.
    double x = 0, y = 0, width = 0, height = 0;
    // Its size before transparent borders were trimmed, and where the rest lies in it.
    double sourceWidth = 0, sourceHeight = 0, offsetX = 0, offsetY = 0;
    // -90 when it lies there turned by 90° clockwise.
    int angle = 0;
    bool flipX = false, flipY = false;
    // Seconds; 0: as long as the animation says.
    double duration = 0;

    // As it is shown: its size, and where a point of it lies on the sheet.
    double shownWidth() const { return angle ? height : width; }
    double shownHeight() const { return angle ? width : height; }
    struct Place {
        double x, y;
    };
    Place onSheet(double column, double row) const {
        return angle ? Place{x + width - row, y + column} : Place{x + column, y + row};
    }

    Ref<FlxRect> frame() const { return make<FlxRect>(x, y, width, height); }
    Ref<FlxPoint> sourceSize() const { return make<FlxPoint>(sourceWidth, sourceHeight); }
    Ref<FlxPoint> offset() const { return make<FlxPoint>(offsetX, offsetY); }
};
