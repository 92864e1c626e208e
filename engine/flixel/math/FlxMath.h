// Arithmetic that the game and its scripts share.
#pragma once

#include "core/Object.h"

#include <optional>

class FlxObject;

struct FlxMath {
    static const Class& classTable();

    static double lerp(double a, double b, double t) { return a + t * (b - a); }
    // Without a bound on a side that is nothing.
    static double bound(double value, std::optional<double> min = {}, std::optional<double> max = {});
    // Both ends belong to the cycle: one past `max` is `min`.
    static int wrap(int value, int min, int max);
    static double remapToRange(double value, double from1, double to1, double from2, double to2);
    static double roundDecimal(double value, int places);
    // Between the midpoints.
    static double distanceBetween(const Ref<FlxObject>& a, const Ref<FlxObject>& b);
    // As everything here rounds: halves go up.
    static double round(double value);
};
