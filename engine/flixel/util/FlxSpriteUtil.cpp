#include "flixel/util/FlxSpriteUtil.h"

#include "display/Shape.h"
#include "flixel/FlxSprite.h"
#include "openfl/display/BitmapData.h"

#include <cmath>

namespace {
template<class Draw> Ref<FlxSprite> drawInto(const Ref<FlxSprite>& sprite, Draw draw) {
    if (const Ref<BitmapData> bitmap = sprite->pixels()) {
        draw(bitmap->image());
        bitmap->changed();
    }
    return sprite;
}
}

const Class& FlxSpriteUtil::classTable() {
    static const Class& table = define<FlxSpriteUtil>("flixel.util.FlxSpriteUtil")
                                    .staticMethod("fill", &fill, {FlxColor::WHITE})
                                    .staticMethod("drawRect", &drawRect, {FlxColor::WHITE})
                                    .staticMethod("drawRoundRect", &drawRoundRect, {FlxColor::WHITE})
                                    .staticMethod("drawCircle", &drawCircle, {FlxColor::WHITE})
                                    .staticMethod("drawTriangle", &drawTriangle, {FlxColor::WHITE})
                                    .staticMethod("drawLine", &drawLine);
    return table;
}

Ref<FlxSprite> FlxSpriteUtil::fill(const Sprite& sprite, int color) {
    return drawInto(sprite, [&](Image& image) { std::ranges::fill(image.pixels, std::uint32_t(color)); });
}

Ref<FlxSprite> FlxSpriteUtil::drawRect(const Sprite& sprite, double x, double y, double width, double height,
                                       int color) {
    return drawRoundRect(sprite, x, y, width, height, 0, 0, color);
}

Ref<FlxSprite> FlxSpriteUtil::drawRoundRect(const Sprite& sprite, double x, double y, double width,
                                            double height, double ellipseWidth, double ellipseHeight,
                                            int color) {
    const double acrossCorner = std::clamp(ellipseWidth, 0.0, std::max(width, 0.0)) / 2;
    const double downCorner = std::clamp(ellipseHeight, 0.0, std::max(height, 0.0)) / 2;
    return drawInto(sprite, [&](Image& image) {
        drawShape(image, x, y, x + width, y + height, std::uint32_t(color), [&](double px, double py) {
            if (px < x || py < y || px > x + width || py > y + height) return false;
            // How far into a corner, as a part of its ellipse.
            const double across = std::max(x + acrossCorner - px, px - (x + width - acrossCorner));
            const double down = std::max(y + downCorner - py, py - (y + height - downCorner));
            return across <= 0 || down <= 0 || std::hypot(across / acrossCorner, down / downCorner) <= 1;
        });
    });
}

Ref<FlxSprite> FlxSpriteUtil::drawCircle(const Sprite& sprite, std::optional<double> x,
                                         std::optional<double> y, std::optional<double> radius, int color) {
    return drawInto(sprite, [&](Image& image) {
        const double centerX = x.value_or(image.width / 2.0), centerY = y.value_or(image.height / 2.0);
        const double reach = radius.value_or(std::min(image.width, image.height) / 2.0);
        drawShape(image, centerX - reach, centerY - reach, centerX + reach, centerY + reach,
                  std::uint32_t(color),
                  [&](double px, double py) { return std::hypot(px - centerX, py - centerY) <= reach; });
    });
}

Ref<FlxSprite> FlxSpriteUtil::drawTriangle(const Sprite& sprite, double x, double y, double height,
                                           int color) {
    return drawInto(sprite, [&](Image& image) {
        drawShape(image, x, y, x + height, y + height, std::uint32_t(color), [&](double px, double py) {
            return py <= y + height && std::fabs(px - (x + height / 2)) <= (py - y) / 2;
        });
    });
}

Ref<FlxSprite> FlxSpriteUtil::drawLine(const Sprite& sprite, double startX, double startY, double endX,
                                       double endY, const Record& lineStyle) {
    const Value thickness = lineStyle ? lineStyle["thickness"] : Value(),
                color = lineStyle ? lineStyle["color"] : Value();
    const double reach = thickness.isNull() ? 0.5 : thickness.toFloat() / 2;
    const double across = endX - startX, down = endY - startY, length = across * across + down * down;
    return drawInto(sprite, [&](Image& image) {
        drawShape(image, std::min(startX, endX) - reach, std::min(startY, endY) - reach,
                  std::max(startX, endX) + reach, std::max(startY, endY) + reach,
                  std::uint32_t(color.isNull() ? FlxColor::WHITE : color.toInt()), [&](double px, double py) {
                      // The nearest point of the line.
                      const double along =
                          length > 0
                              ? std::clamp(((px - startX) * across + (py - startY) * down) / length, 0.0, 1.0)
                              : 0;
                      return std::hypot(px - startX - along * across, py - startY - along * down) <= reach;
                  });
    });
}
