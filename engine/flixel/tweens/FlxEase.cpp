/*
 * Calculates the easing curves of tweens. Each local curve describes only one form of a movement,
 * from 0 at the start to 1 at the end. in() uses such a curve as it is, out() turns it round, and
 * inOut() joins both forms, so the public functions only choose a curve and one of these three.
 * They keep no state, and the class table offers them to scripts by name.
 */
#include "flixel/tweens/FlxEase.h"

#include "core/core.h"

#include <cmath>
#include <numbers>

namespace {
using std::numbers::pi;

// Powers of t: the higher the power, the slower the start. At t = 0.5, quad has reached 0.25, cube
// 0.125, quart 0.0625 and quint 0.03125.
double quad(double t) { return t * t; }
double cube(double t) { return t * t * t; }
double quart(double t) { return t * t * t * t; }
double quint(double t) { return t * t * t * t * t; }
// A quarter of a cosine wave: t = 1 gives the angle pi / 2, whose cosine is 0.
double sine(double t) { return 1 - std::cos(pi * t / 2); }
// A quarter of a circle with radius 1. A t above 1 would make the argument of the root negative
// and the result NaN.
double circ(double t) { return 1 - std::sqrt(1 - t * t); }
// Doubles with each tenth of the time: 0.03125 at t = 0.5, 0.0625 at 0.6. At t = 0 it is still
// 2^-10, which in() replaces with 0.
double expo(double t) { return std::exp2(10 * (t - 1)); }
// Negative until t is about 0.63, so the value first moves backwards, by up to a tenth of the way
// near t = 0.42.
double back(double t) { return t * t * (2.70158 * t - 1.70158); }
// A sine wave with a period of 0.4, whose swings grow like expo(). The shift of 1.1 puts a crest
// at t = 1: sin(-pi / 2) is -1, and the minus sign makes it 1.
double elastic(double t) { return -std::exp2(10 * (t - 1)) * std::sin((t - 1.1) * 2 * pi / 0.4); }
// Works with the reversed time u, so the hops grow towards t = 1. Each branch is a parabola that
// opens downwards, and neighbours meet at 0.
double bounce(double t) {
    // This is 2.75 squared, so a hop falls by exactly 1 at a distance of 1 / 2.75 from its middle.
    constexpr double steepness = 7.5625;
    const double u = 1 - t;
    // `middle` is in units of 1 / 2.75, and the top of the hop is at 1 - `height`.
    const auto hop = [&](double middle, double height) {
        return 1 - steepness * (u - middle / 2.75) * (u - middle / 2.75) - height;
    };
    if (u < 1 / 2.75) return hop(0, 0);
    // The middle of this hop reaches 0.25. At its edges, 0.5 units away, it is 1 - 0.25 - 0.75 =
    // 0.
    if (u < 2 / 2.75) return hop(1.5, 0.75);
    if (u < 2.5 / 2.75) return hop(2.25, 0.9375);
    // The smallest hop, with its top at 0.015625. It comes first in time, because u starts at 1.
    return hop(2.625, 0.984375);
}
double smoothStep(double t) {
    // The polynomial u * u * (3 - 2 * u) eases both ends, and only its first half is wanted here.
    // Doubled, that half ends at 2 * 0.25 * 2 = 1. inOut() puts the whole polynomial together
    // again.
    const double u = t / 2;
    return 2 * u * u * (3 - 2 * u);
}
double smootherStep(double t) {
    // As in smoothStep(), this takes the first half of a symmetric polynomial and doubles it: t =
    // 1 gives 2 * 0.125 * 4 = 1.
    const double u = t / 2;
    return 2 * u * u * u * (u * (6 * u - 15) + 10);
}

// Returns exactly 0 and 1 at the ends, because the curve may have rounding errors there.
double in(FlxEase::Curve curve, double t) { return t == 0 || t == 1 ? t : curve(t); }
// Mirrors the curve in time and value: quadOut(0.25) is 1 - 0.75 * 0.75 = 0.4375.
double out(FlxEase::Curve curve, double t) { return 1 - in(curve, 1 - t); }
double inOut(FlxEase::Curve curve, double t) {
    // Each half takes half the time and covers half the way: quadInOut(0.25) is 0.25 / 2 = 0.125,
    // and quadInOut(0.75) is 1 - 0.125 = 0.875.
    return t < 0.5 ? in(curve, 2 * t) / 2 : 1 - in(curve, 2 - 2 * t) / 2;
}
}

double FlxEase::linear(double t) { return t; }

double FlxEase::quadIn(double t) { return in(quad, t); }
double FlxEase::quadOut(double t) { return out(quad, t); }
double FlxEase::quadInOut(double t) { return inOut(quad, t); }

double FlxEase::cubeIn(double t) { return in(cube, t); }
double FlxEase::cubeOut(double t) { return out(cube, t); }
double FlxEase::cubeInOut(double t) { return inOut(cube, t); }

double FlxEase::quartIn(double t) { return in(quart, t); }
double FlxEase::quartOut(double t) { return out(quart, t); }
double FlxEase::quartInOut(double t) { return inOut(quart, t); }

double FlxEase::quintIn(double t) { return in(quint, t); }
double FlxEase::quintOut(double t) { return out(quint, t); }
double FlxEase::quintInOut(double t) { return inOut(quint, t); }

double FlxEase::sineIn(double t) { return in(sine, t); }
double FlxEase::sineOut(double t) { return out(sine, t); }
double FlxEase::sineInOut(double t) { return inOut(sine, t); }

double FlxEase::circIn(double t) { return in(circ, t); }
double FlxEase::circOut(double t) { return out(circ, t); }
double FlxEase::circInOut(double t) { return inOut(circ, t); }

double FlxEase::expoIn(double t) { return in(expo, t); }
double FlxEase::expoOut(double t) { return out(expo, t); }
double FlxEase::expoInOut(double t) { return inOut(expo, t); }

double FlxEase::backIn(double t) { return in(back, t); }
double FlxEase::backOut(double t) { return out(back, t); }
double FlxEase::backInOut(double t) { return inOut(back, t); }

double FlxEase::elasticIn(double t) { return in(elastic, t); }
double FlxEase::elasticOut(double t) { return out(elastic, t); }
double FlxEase::elasticInOut(double t) { return inOut(elastic, t); }

double FlxEase::bounceIn(double t) { return in(bounce, t); }
double FlxEase::bounceOut(double t) { return out(bounce, t); }
double FlxEase::bounceInOut(double t) { return inOut(bounce, t); }

double FlxEase::smoothStepIn(double t) { return in(smoothStep, t); }
double FlxEase::smoothStepOut(double t) { return out(smoothStep, t); }
double FlxEase::smoothStepInOut(double t) { return inOut(smoothStep, t); }

double FlxEase::smootherStepIn(double t) { return in(smootherStep, t); }
double FlxEase::smootherStepOut(double t) { return out(smootherStep, t); }
double FlxEase::smootherStepInOut(double t) { return inOut(smootherStep, t); }

const Class& FlxEase::classTable() {
    // Scripts find the functions by these strings, so a new curve needs an entry here besides its
    // declaration.
    static const Class& table = define<FlxEase>("flixel.tweens.FlxEase")
                                    .staticMethod("linear", &linear)
                                    .staticMethod("quadIn", &quadIn)
                                    .staticMethod("quadOut", &quadOut)
                                    .staticMethod("quadInOut", &quadInOut)
                                    .staticMethod("cubeIn", &cubeIn)
                                    .staticMethod("cubeOut", &cubeOut)
                                    .staticMethod("cubeInOut", &cubeInOut)
                                    .staticMethod("quartIn", &quartIn)
                                    .staticMethod("quartOut", &quartOut)
                                    .staticMethod("quartInOut", &quartInOut)
                                    .staticMethod("quintIn", &quintIn)
                                    .staticMethod("quintOut", &quintOut)
                                    .staticMethod("quintInOut", &quintInOut)
                                    .staticMethod("sineIn", &sineIn)
                                    .staticMethod("sineOut", &sineOut)
                                    .staticMethod("sineInOut", &sineInOut)
                                    .staticMethod("circIn", &circIn)
                                    .staticMethod("circOut", &circOut)
                                    .staticMethod("circInOut", &circInOut)
                                    .staticMethod("expoIn", &expoIn)
                                    .staticMethod("expoOut", &expoOut)
                                    .staticMethod("expoInOut", &expoInOut)
                                    .staticMethod("backIn", &backIn)
                                    .staticMethod("backOut", &backOut)
                                    .staticMethod("backInOut", &backInOut)
                                    .staticMethod("elasticIn", &elasticIn)
                                    .staticMethod("elasticOut", &elasticOut)
                                    .staticMethod("elasticInOut", &elasticInOut)
                                    .staticMethod("bounceIn", &bounceIn)
                                    .staticMethod("bounceOut", &bounceOut)
                                    .staticMethod("bounceInOut", &bounceInOut)
                                    .staticMethod("smoothStepIn", &smoothStepIn)
                                    .staticMethod("smoothStepOut", &smoothStepOut)
                                    .staticMethod("smoothStepInOut", &smoothStepInOut)
                                    .staticMethod("smootherStepIn", &smootherStepIn)
                                    .staticMethod("smootherStepOut", &smootherStepOut)
                                    .staticMethod("smootherStepInOut", &smootherStepInOut);
    return table;
}
