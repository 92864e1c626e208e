// Draws shapes into the picture of a sprite.
#pragma once

#include "flixel/FlxSprite.h"

struct FlxSpriteUtil {
    static const Class& classTable();

    // A triangle that points upwards. It is as wide as it is high.
    static Ref<FlxSprite> drawTriangle(Ref<FlxSprite> sprite, double x, double y, double height,
                                       int color = -1);
    static Ref<FlxSprite> drawRect(Ref<FlxSprite> sprite, double x, double y, double width, double height,
                                   int color = -1);
    static Ref<FlxSprite> drawRoundRect(Ref<FlxSprite> sprite, double x, double y, double width,
                                        double height, double ellipseWidth, double ellipseHeight,
                                        int color = -1);
    // For `x` and `y`, -1 means the middle of the picture. For `radius`, it means as large as fits.
    static Ref<FlxSprite> drawCircle(Ref<FlxSprite> sprite, double x = -1, double y = -1, double radius = -1,
                                     int color = -1);
    // `lineStyle` is a record of `thickness` and `color`.
    static Ref<FlxSprite> drawLine(Ref<FlxSprite> sprite, double startX, double startY, double endX,
                                   double endY, Record lineStyle = nullptr);
    static Ref<FlxSprite> fill(Ref<FlxSprite> sprite, int color);
};
