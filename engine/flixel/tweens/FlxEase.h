// Easing functions: `{.ease = FlxEase::quadOut}`. Each gets how much of a tween's time has passed, 0 to 1,
// and returns how far the values have moved.
#pragma once

class Class;

struct FlxEase {
    static const Class& classTable();
    using Curve = double(double);

    static Curve linear;
    static Curve quadIn, quadOut, quadInOut;
    static Curve cubeIn, cubeOut, cubeInOut;
    static Curve quartIn, quartOut, quartInOut;
    static Curve quintIn, quintOut, quintInOut;
    static Curve sineIn, sineOut, sineInOut;
    static Curve circIn, circOut, circInOut;
    static Curve expoIn, expoOut, expoInOut;
    static Curve backIn, backOut, backInOut;
    static Curve elasticIn, elasticOut, elasticInOut;
    static Curve bounceIn, bounceOut, bounceInOut;
    static Curve smoothStepIn, smoothStepOut, smoothStepInOut;
    static Curve smootherStepIn, smootherStepOut, smootherStepInOut;
};
