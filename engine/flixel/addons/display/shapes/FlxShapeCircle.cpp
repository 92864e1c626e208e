/*
 * Draws a circle once into a bitmap of its own size, as one disc on top of another.
 */
#include "flixel/addons/display/shapes/FlxShapeCircle.h"

#include "flixel/util/FlxSpriteUtil.h"

#include <cmath>

const Class& FlxShapeCircle::classTable() {
    static const Class& table =
        define<FlxShapeCircle, FlxSprite>("flixel.addons.display.shapes.FlxShapeCircle")
            .constructor<double, double, double, Record, int>();
    return table;
}

void FlxShapeCircle::init(double x, double y, double radius, Record lineStyle, int fillColor) {
    FlxSprite::init(x, y);
    // Rounded up so that the edge isn't cut off: a radius of 10.25 gives 21 pixels.
    const int size = int(std::ceil(2 * radius));
    set_pixels(make<BitmapData>(size, size, true, 0));
    const double thickness = lineStyle ? lineStyle["thickness"].toFloat() : 0;
    if (thickness > 0) {
        const Value color = lineStyle["color"];
        FlxSpriteUtil::drawCircle(this, radius, radius, radius, color.isNull() ? -1 : color.toInt());
    }
    // Covers the middle of the outline's disc. With radius 50 and thickness 4, the fill has radius
    // 46 and a ring of 4 stays visible.
    FlxSpriteUtil::drawCircle(this, radius, radius, std::max(0.0, radius - thickness), fillColor);
}
