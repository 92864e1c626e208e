// Functions for colours, which are Ints: 0xAARRGGBB. Parts of a colour are 0 to 255 as an int and 0 to 1 as a
// double. Only the hue is in degrees, 0 to 360.
#pragma once

#include <optional>
#include <string_view>

class Class;

// Has only static members: a colour is a plain int and never an object of this type.
struct FlxColor {
    static const Class& classTable();

    static constexpr int TRANSPARENT = 0;
    // An alpha of FF sets the highest bit, so these constants are negative as ints: WHITE is -1.
    // Compare colours for equality, not by size.
    static constexpr int WHITE = int(0xFFFFFFFF);
    static constexpr int GRAY = int(0xFF808080);
    static constexpr int BLACK = int(0xFF000000);
    static constexpr int GREEN = int(0xFF008000);
    static constexpr int LIME = int(0xFF00FF00);
    static constexpr int YELLOW = int(0xFFFFFF00);
    static constexpr int ORANGE = int(0xFFFFA500);
    static constexpr int RED = int(0xFFFF0000);
    static constexpr int PURPLE = int(0xFF800080);
    static constexpr int BLUE = int(0xFF0000FF);
    static constexpr int BROWN = int(0xFF8B4513);
    static constexpr int PINK = int(0xFFFFC0CB);
    static constexpr int MAGENTA = int(0xFFFF00FF);
    static constexpr int CYAN = int(0xFF00FFFF);

    static int fromInt(int color) { return color; }
    static int fromRGB(int red, int green, int blue, int alpha = 255);
    // Fractions outside 0 to 1 are clamped, and NaN counts as 0.
    static int fromRGBFloat(double red, double green, double blue, double alpha = 1);
    static int fromCMYK(double cyan, double magenta, double yellow, double black, double alpha = 1);
    // A hue of 360 or more goes round the circle again, so 390 is the same as 30. A hue that is
    // NaN gives TRANSPARENT.
    static int fromHSB(double hue, double saturation, double brightness, double alpha = 1);
    static int fromHSL(double hue, double saturation, double lightness, double alpha = 1);
    // "#RRGGBB", "0xAARRGGBB" or a name from above, in any letter case.
    static std::optional<int> fromString(std::string_view text);
    static int interpolate(int from, int to, double t = 0.5);

    static constexpr int red(int color) { return color >> 16 & 0xFF; }
    static constexpr int green(int color) { return color >> 8 & 0xFF; }
    static constexpr int blue(int color) { return color & 0xFF; }
    // The mask is needed after the shift, because shifting a negative int fills in ones: WHITE >>
    // 24 is -1, and the mask makes it 255.
    static constexpr int alpha(int color) { return color >> 24 & 0xFF; }
    static constexpr double redFloat(int color) { return red(color) / 255.0; }
    static constexpr double greenFloat(int color) { return green(color) / 255.0; }
    static constexpr double blueFloat(int color) { return blue(color) / 255.0; }
    static constexpr double alphaFloat(int color) { return alpha(color) / 255.0; }
    // Unlike fromRGB(), this keeps the lowest 8 bits of the alpha instead of clamping it: 256
    // becomes 0.
    static constexpr int withAlpha(int color, int alpha) {
        return int((unsigned(color) & 0xFFFFFF) | unsigned(alpha & 0xFF) << 24);
    }

    static double hue(int color); // degrees, 0 to 360
    static double saturation(int color);
    // The strongest channel, so pure red and white both have 1.
    static double brightness(int color);
    // The middle between the strongest and the weakest channel, so pure red has 0.5 and white 1.
    static double lightness(int color);
};
