/*
 * Turns numbers into short texts, after bringing them into a range that the text can show.
 */
#include "flixel/util/FlxStringUtil.h"

#include "core/Numbers.h"
#include "core/core.h"
#include "flixel/math/FlxMath.h"

#include <algorithm>
#include <cmath>

const Class& FlxStringUtil::classTable() {
    static const Class& table = define<FlxStringUtil>("flixel.util.FlxStringUtil")
                                    .staticMethod("formatTime", &formatTime)
                                    .staticMethod("formatBytes", &formatBytes, {2});
    return table;
}

std::string FlxStringUtil::formatTime(double seconds, bool showMS) {
    const auto twoDigits = [](int number) { return (number < 10 ? "0" : "") + std::to_string(number); };
    // Written this way, the test also catches NaN, which `seconds < 0` would let through.
    if (!(seconds > 0)) seconds = 0;
    // Keeps the conversion to int in range, even for infinity.
    seconds = std::min(seconds, 1e9);
    const int whole = int(seconds);
    std::string text = std::to_string(whole / 60) + ":" + twoDigits(whole % 60);
    // Cut off, not rounded, so 59.999 gives "0:59.99" and never 100 hundredths.
    if (showMS) text += "." + twoDigits(int((seconds - whole) * 100));
    return text;
}

std::string FlxStringUtil::formatBytes(double bytes, int precision) {
    static constexpr const char* units[] = {"Bytes", "kB", "MB", "GB", "TB", "PB"};
    std::size_t unit = 0;
    // 1536 becomes 1.5 with "kB". Numbers beyond the last unit stay in PB.
    for (; bytes >= 1024 && unit + 1 < std::size(units); ++unit) bytes /= 1024;
    return numberText(FlxMath::roundDecimal(bytes, precision)) + units[unit];
}
