#include "flixel/math/FlxMath.h"

#include "core/core.h"
#include "flixel/FlxObject.h"

#include <cmath>

const Class& FlxMath::classTable() {
    static const Class& table = define<FlxMath>("flixel.math.FlxMath")
                                    .staticMethod("lerp", &lerp)
                                    .staticMethod("bound", &bound)
                                    .staticMethod("wrap", &wrap)
                                    .staticMethod("remapToRange", &remapToRange)
                                    .staticMethod("roundDecimal", &roundDecimal)
                                    .staticMethod("distanceBetween", &distanceBetween);
    return table;
}

double FlxMath::bound(double value, std::optional<double> min, std::optional<double> max) {
    if (min && value < *min) value = *min;
    return max && value > *max ? *max : value;
}

int FlxMath::wrap(int value, int min, int max) {
    const std::int64_t length = std::int64_t(max) - min + 1;
    if (length <= 0) return min;
    const std::int64_t distance = (std::int64_t(value) - min) % length;
    return int(min + (distance < 0 ? distance + length : distance));
}

double FlxMath::remapToRange(double value, double from1, double to1, double from2, double to2) {
    if (from1 == to1) return from2;
    return from2 + (value - from1) * (to2 - from2) / (to1 - from1);
}

double FlxMath::roundDecimal(double value, int places) {
    const double unit = std::pow(10, places);
    return round(value * unit) / unit;
}

double FlxMath::distanceBetween(const Ref<FlxObject>& a, const Ref<FlxObject>& b) {
    return a->getMidpoint()->distanceTo(b->getMidpoint());
}

double FlxMath::round(double value) { return std::floor(value + 0.5); }
