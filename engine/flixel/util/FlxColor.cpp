/*
 * Builds, reads and mixes colours that are packed into one int. The functions for CMYK, HSB and
 * HSL work out fractions for red, green and blue and pass them through fromRGBFloat() to
 * fromRGB(), which clamps and packs them; HSB and HSL share fromHue() on the way. The functions
 * that read a colour unpack its channels again. The only data kept is the list of names, which
 * serves both classTable() and fromString().
 */
#include "flixel/util/FlxColor.h"

#include "core/Numbers.h"
#include "core/Unicode.h"
#include "core/core.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

namespace {
// The names must be in upper case, because fromString() compares them with text that it has turned
// into upper case.
constexpr std::pair<const char*, int> names[] = {
    {"TRANSPARENT", FlxColor::TRANSPARENT},
    {"WHITE", FlxColor::WHITE},
    {"GRAY", FlxColor::GRAY},
    {"BLACK", FlxColor::BLACK},
    {"GREEN", FlxColor::GREEN},
    {"LIME", FlxColor::LIME},
    {"YELLOW", FlxColor::YELLOW},
    {"ORANGE", FlxColor::ORANGE},
    {"RED", FlxColor::RED},
    {"PURPLE", FlxColor::PURPLE},
    {"BLUE", FlxColor::BLUE},
    {"BROWN", FlxColor::BROWN},
    {"PINK", FlxColor::PINK},
    {"MAGENTA", FlxColor::MAGENTA},
    {"CYAN", FlxColor::CYAN},
};

// Rounds to the nearest byte: 0.5 gives 128. The negated test also turns NaN into 0, and the limit
// is applied before the conversion, since a double too large for an int can't be converted.
int byteOf(double fraction) {
    if (!(fraction > 0)) return 0;
    return int(std::min(std::floor(fraction * 255 + 0.5), 255.0));
}

// Each sixth of the colour circle has its own order of strongest, middle and weakest channel.
// `match` is the weakest channel and `chroma` the distance from it to the strongest. Hue 30 with
// chroma 1 and match 0 gives sixth 0.5 and middle 0.5, so red 255, green 128, blue 0.
int fromHue(double hue, double chroma, double match, double alpha) {
    const double sixth = std::fmod(hue, 360) / 60;
    if (std::isnan(sixth)) return 0;
    const double top = chroma + match;
    const double middle = chroma * (1 - std::fabs(std::fmod(sixth, 2) - 1)) + match;
    switch (wrapToInt(sixth)) {
    case 0: return FlxColor::fromRGBFloat(top, middle, match, alpha);
    case 1: return FlxColor::fromRGBFloat(middle, top, match, alpha);
    case 2: return FlxColor::fromRGBFloat(match, top, middle, alpha);
    case 3: return FlxColor::fromRGBFloat(match, middle, top, alpha);
    case 4: return FlxColor::fromRGBFloat(middle, match, top, alpha);
    case 5: return FlxColor::fromRGBFloat(top, match, middle, alpha);
    default: return 0;
    }
}

double largest(int color) {
    return std::max({FlxColor::red(color), FlxColor::green(color), FlxColor::blue(color)}) / 255.0;
}
double smallest(int color) {
    return std::min({FlxColor::red(color), FlxColor::green(color), FlxColor::blue(color)}) / 255.0;
}
}

const Class& FlxColor::classTable() {
    // The function around the builder makes room for the loop over the names, and still runs only
    // once, because the table is static.
    static const Class& table = [&]() -> const Class& {
        auto builder = define<FlxColor>("flixel.util.FlxColor");
        for (const auto& [name, color] : names) builder.constant(name, color);
        return builder.staticMethod("fromInt", &fromInt)
            .staticMethod("fromRGB", &fromRGB, {255})
            .staticMethod("fromRGBFloat", &fromRGBFloat, {1})
            .staticMethod("fromCMYK", &fromCMYK, {1})
            .staticMethod("fromHSB", &fromHSB, {1})
            .staticMethod("fromHSL", &fromHSL, {1})
            .staticMethod(
                "fromString", +[](const std::string& text) { return fromString(text); })
            .staticMethod("interpolate", &interpolate, {0.5})
            .staticMethod("red", &red)
            .staticMethod("green", &green)
            .staticMethod("blue", &blue)
            .staticMethod("alpha", &alpha)
            .staticMethod("redFloat", &redFloat)
            .staticMethod("greenFloat", &greenFloat)
            .staticMethod("blueFloat", &blueFloat)
            .staticMethod("alphaFloat", &alphaFloat)
            .staticMethod("hue", &hue)
            .staticMethod("saturation", &saturation)
            .staticMethod("brightness", &brightness)
            .staticMethod("lightness", &lightness);
    }();
    return table;
}

// Clamping keeps a channel out of its neighbour's bits: red 300 becomes 255. The shifts are
// unsigned because 255 << 24 doesn't fit in an int.
int FlxColor::fromRGB(int red, int green, int blue, int alpha) {
    const auto channel = [](int value, int shift) { return unsigned(std::clamp(value, 0, 255)) << shift; };
    return int(channel(alpha, 24) | channel(red, 16) | channel(green, 8) | channel(blue, 0));
}

int FlxColor::fromRGBFloat(double red, double green, double blue, double alpha) {
    return fromRGB(byteOf(red), byteOf(green), byteOf(blue), byteOf(alpha));
}

int FlxColor::fromCMYK(double cyan, double magenta, double yellow, double black, double alpha) {
    const double light = 1 - black;
    return fromRGBFloat((1 - cyan) * light, (1 - magenta) * light, (1 - yellow) * light, alpha);
}

int FlxColor::fromHSB(double hue, double saturation, double brightness, double alpha) {
    const double chroma = brightness * saturation;
    return fromHue(hue, chroma, brightness - chroma, alpha);
}

int FlxColor::fromHSL(double hue, double saturation, double lightness, double alpha) {
    const double chroma = (1 - std::fabs(2 * lightness - 1)) * saturation;
    return fromHue(hue, chroma, lightness - chroma / 2, alpha);
}

std::optional<int> FlxColor::fromString(std::string_view text) {
    while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && isBlank(text.back())) text.remove_suffix(1);
    const std::string word = upperCase(text);
    // The prefix is "0X" because the text is in upper case by now. Digits without a prefix, such
    // as "FF0000", are looked up as a name and give no colour.
    const std::size_t start = word.starts_with('#') ? 1 : word.starts_with("0X") ? 2 : 0;
    if (start == 0) {
        const auto known = std::ranges::find(names, word, &std::pair<const char*, int>::first);
        return known == std::end(names) ? std::nullopt : std::optional(known->second);
    }
    const std::size_t digits = word.size() - start;
    unsigned color = 0;
    const auto [end, error] = std::from_chars(word.data() + start, word.data() + word.size(), color, 16);
    // The number must reach the end of the text, which rejects "#12345G", and the count of digits
    // rejects short forms such as "#FFF" as well as numbers too long for 32 bits.
    if (end != word.data() + word.size() || (digits != 6 && digits != 8)) return std::nullopt;
    // Six digits carry no alpha, so the colour is made opaque: "#FF8000" gives 0xFFFF8000.
    return int(digits == 6 ? color | 0xFF000000 : color);
}

// Mixes each channel on its own, alpha included. `t` isn't limited to 0 to 1, but fromRGB() clamps
// the result: from 100 to 200 with `t` 2 gives 300, which becomes 255.
int FlxColor::interpolate(int from, int to, double t) {
    const auto channel = [t](int a, int b) { return wrapToInt(a + t * (b - a)); };
    return fromRGB(channel(red(from), red(to)), channel(green(from), green(to)),
                   channel(blue(from), blue(to)), channel(alpha(from), alpha(to)));
}

// Treats red, green and blue as directions 120 degrees apart and takes the angle of their sum.
// Pure blue gives -120, which becomes 240. For greys both arguments are 0, and so is the hue.
double FlxColor::hue(int color) {
    const double r = redFloat(color), g = greenFloat(color), b = blueFloat(color);
    const double degrees = std::atan2(std::numbers::sqrt3 * (g - b), 2 * r - g - b) * 180 / std::numbers::pi;
    return degrees < 0 ? degrees + 360 : degrees;
}

double FlxColor::saturation(int color) {
    const double most = largest(color);
    // Black would divide by zero, so its saturation is 0.
    return most == 0 ? 0 : (most - smallest(color)) / most;
}

double FlxColor::brightness(int color) { return largest(color); }
double FlxColor::lightness(int color) { return (largest(color) + smallest(color)) / 2; }
