// Draws into the pixels of a sprite, which all sprites with that graphic show.
#pragma once

#include "core/core.h"
#include "flixel/util/FlxColor.h"

class FlxSprite;

struct FlxSpriteUtil {
    static const Class& classTable();
    using Sprite = Ref<FlxSprite>;

    static Sprite fill(const Sprite& sprite, int color = FlxColor::WHITE);
    static Sprite drawRect(const Sprite& sprite, double x, double y, double width, double height,
                           int color = FlxColor::WHITE);
    static Sprite drawRoundRect(const Sprite& sprite, double x, double y, double width, double height,
                                double ellipseWidth, double ellipseHeight, int color = FlxColor::WHITE);
    // In the middle and as large as fits where nothing is given.
    static Sprite drawCircle(const Sprite& sprite, std::optional<double> x = {}, std::optional<double> y = {},
                             std::optional<double> radius = {}, int color = FlxColor::WHITE);
    // Pointing up, as wide as it is high.
    static Sprite drawTriangle(const Sprite& sprite, double x, double y, double height,
                               int color = FlxColor::WHITE);
    // The style is a record of `thickness` and `color`.
    static Sprite drawLine(const Sprite& sprite, double startX, double startY, double endX, double endY,
                           const Record& lineStyle = nullptr);
};
