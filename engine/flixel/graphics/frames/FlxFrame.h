// One picture of a sprite sheet. Sprites share their frames, so a frame must not change after it was loaded.
#pragma once

#include "flixel/graphics/FlxGraphic.h"

class FlxFrame final : public Object {
public:
    static const Class& classTable();

    std::string name;
    Ref<FlxGraphic> parent;
    // The rectangle on the sheet. Parts outside the sheet are cut off.
    double x = 0, y = 0, width = 0, height = 0;
    // The size before transparent borders were trimmed, and the position of the remaining part in it.
    double sourceWidth = 0, sourceHeight = 0, offsetX = 0, offsetY = 0;
    // -90 when the frame lies on the sheet rotated by 90° clockwise, else 0.
    int angle = 0;
    bool flipX = false, flipY = false;
    // How long the frame is shown, in seconds. 0: the animation decides.
    double duration = 0;

    // The size as shown, after undoing the rotation on the sheet. onSheet() converts a point of the shown
    // frame to its place on the sheet.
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
