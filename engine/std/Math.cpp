#include "std/Math.h"

#include "core/Numbers.h"
#include "core/core.h"
#include "flixel/math/FlxMath.h"
#include "flixel/math/FlxRandom.h"

#include <cmath>
#include <numbers>

const Class& Math::classTable() {
    using One = double (*)(double);
    using Two = double (*)(double, double);
    static const Class& table =
        define<Math>("Math")
            .constant("PI", std::numbers::pi)
            .constant("NaN", std::nan(""))
            .constant("POSITIVE_INFINITY", HUGE_VAL)
            .constant("NEGATIVE_INFINITY", -HUGE_VAL)
            .staticMethod("abs", One(std::fabs))
            .staticMethod("acos", One(std::acos))
            .staticMethod("asin", One(std::asin))
            .staticMethod("atan", One(std::atan))
            .staticMethod("atan2", Two(std::atan2))
            .staticMethod(
                "ceil", +[](double x) { return wrapToInt(std::ceil(x)); })
            .staticMethod("cos", One(std::cos))
            .staticMethod("exp", One(std::exp))
            .staticMethod("fceil", One(std::ceil))
            .staticMethod("ffloor", One(std::floor))
            .staticMethod(
                "floor", +[](double x) { return wrapToInt(std::floor(x)); })
            .staticMethod("fround", &FlxMath::round)
            .staticMethod(
                "isFinite", +[](double x) { return std::isfinite(x); })
            .staticMethod(
                "isNaN", +[](double x) { return std::isnan(x); })
            .staticMethod("log", One(std::log))
            // The result is NaN if one of the arguments is NaN.
            .staticMethod(
                "max", +[](double a, double b) { return a > b || std::isnan(a) ? a : b; })
            .staticMethod(
                "min", +[](double a, double b) { return a < b || std::isnan(a) ? a : b; })
            .staticMethod("pow", Two(std::pow))
            .staticMethod(
                "random", +[] { return FlxRandom::shared()->Float(); })
            .staticMethod(
                "round", +[](double x) { return wrapToInt(FlxMath::round(x)); })
            .staticMethod("sin", One(std::sin))
            .staticMethod("sqrt", One(std::sqrt))
            .staticMethod("tan", One(std::tan));
    return table;
}
