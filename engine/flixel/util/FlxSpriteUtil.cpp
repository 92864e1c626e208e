/*
 * Describes each shape by a bounding box and a function that tells how far a point is from the
 * edge, negative inside and positive outside. paint() hands both to paintShape() and then reports
 * the change to the bitmap. Only fill() writes the pixels itself. The drawing functions return the
 * sprite they were given, even if it has no picture to draw into.
 */
#include "flixel/util/FlxSpriteUtil.h"

#include "display/Paint.h"

#include <cmath>

const Class& FlxSpriteUtil::classTable() {
    static const Class& table = define<FlxSpriteUtil>("flixel.util.FlxSpriteUtil")
                                    .staticMethod("drawTriangle", &drawTriangle, {-1})
                                    .staticMethod("drawRect", &drawRect, {-1})
                                    .staticMethod("drawRoundRect", &drawRoundRect, {-1})
                                    .staticMethod("drawCircle", &drawCircle, {-1, -1, -1, -1})
                                    .staticMethod("drawLine", &drawLine, {nullptr})
                                    .staticMethod("fill", &fill);
    return table;
}

namespace {
template<class F>
Ref<FlxSprite> paint(const Ref<FlxSprite>& sprite, double left, double top, double right, double bottom,
                     int color, F&& distance) {
    const Ref<BitmapData> bitmap = sprite->pixels();
    // Without any pixels there is nothing to draw on, and the sprite is returned as it is.
    if (!bitmap || bitmap->image().pixels.empty()) return sprite;
    paintShape(bitmap->image(), left, top, right, bottom, std::uint32_t(color), distance);
    bitmap->changed();
    return sprite;
}
}

Ref<FlxSprite> FlxSpriteUtil::drawTriangle(Ref<FlxSprite> sprite, double x, double y, double height,
                                           int color) {
    // The tip is here, at the top. The base is as long as `height`, so half of it lies on each
    // side.
    const double middle = x + height / 2;
    // The direction at a right angle to the right side, which goes down two pixels for each pixel across.
    const double across = 2 / std::sqrt(5.0), down = 1 / std::sqrt(5.0);
    // fabs() folds the left half onto the right one, so one slanted side is enough. The larger
    // distance counts, because a point must be above the base and between the sides. With x = y =
    // 0 and a height of 10, the point (5, 5) gives max(-2.24, -5) = -2.24, so it is inside.
    return paint(sprite, x, y, x + height, y + height, color, [&](double px, double py) {
        return std::max(std::fabs(px - middle) * across - (py - y) * down, py - (y + height));
    });
}

Ref<FlxSprite> FlxSpriteUtil::drawRect(Ref<FlxSprite> sprite, double x, double y, double width, double height,
                                       int color) {
    // Radii of 0 make the distance function treat the whole shape as a plain box.
    return drawRoundRect(sprite, x, y, width, height, 0, 0, color);
}

Ref<FlxSprite> FlxSpriteUtil::drawRoundRect(Ref<FlxSprite> sprite, double x, double y, double width,
                                            double height, double ellipseWidth, double ellipseHeight,
                                            int color) {
    const double halfWidth = width / 2, halfHeight = height / 2;
    // A radius can't exceed half of its side: a width of 20 with an `ellipseWidth` of 50 gives 10,
    // not 25. The inner max() keeps the upper limit from falling below 0 for a negative size,
    // which std::clamp() doesn't allow.
    const double rx = std::clamp(ellipseWidth / 2, 0.0, std::max(0.0, halfWidth)),
                 ry = std::clamp(ellipseHeight / 2, 0.0, std::max(0.0, halfHeight));
    return paint(sprite, x, y, x + width, y + height, color, [=](double px, double py) {
        // How far the point is beyond the nearest vertical and horizontal side, negative inside.
        // With x = 0 and a width of 20, px = 18 gives |18 - 10| - 10 = -2.
        const double dx = std::fabs(px - x - halfWidth) - halfWidth,
                     dy = std::fabs(py - y - halfHeight) - halfHeight;
        // Away from the corners, the nearest straight side decides. This test also keeps radii of
        // 0 from reaching the divisions below.
        if (rx <= 0 || ry <= 0 || dx <= -rx || dy <= -ry) return std::max(dx, dy);
        // In a corner: roughly the distance to its ellipse.
        const double ex = (dx + rx) / rx, ey = (dy + ry) / ry;
        // The smaller radius turns the ratio back into pixels. With both radii 4, the corner of
        // the box has ex = ey = 1 and gives (1.41 - 1) * 4, about 1.66, so it is outside.
        return (std::sqrt(ex * ex + ey * ey) - 1) * std::min(rx, ry);
    });
}

Ref<FlxSprite> FlxSpriteUtil::drawCircle(Ref<FlxSprite> sprite, double x, double y, double radius,
                                         int color) {
    // Only exactly -1 is replaced, so other negative positions are used as given. A frame of 100
    // by 60 gets the centre (50, 30) and the radius 30.
    if (x == -1) x = sprite->frameWidth() / 2.0;
    if (y == -1) y = sprite->frameHeight() / 2.0;
    if (radius == -1) radius = std::min(sprite->frameWidth(), sprite->frameHeight()) / 2.0;
    return paint(sprite, x - radius, y - radius, x + radius, y + radius, color,
                 [=](double px, double py) { return std::hypot(px - x, py - y) - radius; });
}

Ref<FlxSprite> FlxSpriteUtil::drawLine(Ref<FlxSprite> sprite, double startX, double startY, double endX,
                                       double endY, Record lineStyle) {
    const bool hasStyle = bool(lineStyle);
    // Each missing field has its own default, so a style may contain only one of them.
    const double half = (hasStyle && lineStyle.has("thickness") ? lineStyle["thickness"].toFloat() : 1) / 2;
    const int color = hasStyle && lineStyle.has("color") ? lineStyle["color"].toInt() : -1;
    // `length` is the square of the line's length, which is what the projection below has to be
    // divided by.
    const double dx = endX - startX, dy = endY - startY, length = dx * dx + dy * dy;
    return paint(
        sprite, std::min(startX, endX) - half, std::min(startY, endY) - half, std::max(startX, endX) + half,
        std::max(startY, endY) + half, color, [=](double px, double py) {
            // The nearest place on the line, from 0 at the start to 1 at the end. Clamping makes
            // the ends round, and a line without length becomes a dot. For a line from (0, 0) to
            // (10, 0) with thickness 4, the point (12, 0) gives 1.2, clamped to 1, and so lies
            // exactly on the edge.
            const double along =
                length > 0 ? std::clamp(((px - startX) * dx + (py - startY) * dy) / length, 0.0, 1.0) : 0;
            return std::hypot(px - startX - along * dx, py - startY - along * dy) - half;
        });
}

Ref<FlxSprite> FlxSpriteUtil::fill(Ref<FlxSprite> sprite, int color) {
    const Ref<BitmapData> bitmap = sprite->pixels();
    if (!bitmap) return sprite;
    std::ranges::fill(bitmap->image().pixels, std::uint32_t(color));
    bitmap->changed();
    return sprite;
}
