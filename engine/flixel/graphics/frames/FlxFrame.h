// One picture of a sheet. Never changes; shared by all sprites that show it.
#pragma once

#include "flixel/graphics/FlxGraphic.h"

class FlxFrame final : public Object {
public:
    static const Class& classTable();

    std::string name;
    Ref<FlxGraphic> parent;
    // Where it lies on the sheet, cut to the sheet.
    double x = 0, y = 0, width = 0, height = 0;
    // Its size before transparent borders were trimmed, and where the rest lies in it.
    double sourceWidth = 0, sourceHeight = 0, offsetX = 0, offsetY = 0;
    // -90 when stored turned by 90° clockwise; width and height are then those on the sheet.
    int angle = 0;
    bool flipX = false, flipY = false;
    // Seconds; 0: as long as the animation says.
    double duration = 0;

    Ref<FlxRect> frame() const { return make<FlxRect>(x, y, width, height); }
    Ref<FlxPoint> sourceSize() const { return make<FlxPoint>(sourceWidth, sourceHeight); }
    Ref<FlxPoint> offset() const { return make<FlxPoint>(offsetX, offsetY); }
};
