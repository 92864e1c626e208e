// Arithmetic that the game and its scripts share.
#pragma once

#include "core/Object.h"

#include <optional>

class FlxObject;

struct FlxMath {
    static const Class& classTable();

    static double lerp(double a, double b, double t) { return a + t * (b - a); }
    // If `min` or `max` is missing, there is no limit on that side.
    static double bound(double value, std::optional<double> min = {}, std::optional<double> max = {});
    // Counts in a circle from `min` to `max`, both included: the number after `max` is `min`.
    static int wrap(int value, int min, int max);
    static double remapToRange(double value, double from1, double to1, double from2, double to2);
    static double roundDecimal(double value, int places);
    // The distance between the midpoints of the two objects.
    static double distanceBetween(const Ref<FlxObject>& a, const Ref<FlxObject>& b);
    // Rounds halves up, also those of negative numbers: -1.5 becomes -1.
    static double round(double value);
};
