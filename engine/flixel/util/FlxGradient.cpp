/*
 * Paints a linear gradient in any direction into a new bitmap, or into a sprite that shows one.
 * The colours of all bands across the gradient are worked out first; then each pixel looks up its
 * band by its distance along the direction.
 */
#include "flixel/util/FlxGradient.h"

#include "flixel/util/FlxColor.h"

#include <cmath>
#include <numbers>

const Class& FlxGradient::classTable() {
    static const Class& table =
        define<FlxGradient>("flixel.util.FlxGradient")
            .staticMethod("createGradientFlxSprite", &createGradientFlxSprite, {1, 90, true})
            .staticMethod("createGradientBitmapData", &createGradientBitmapData, {1, 90, true});
    return table;
}

Ref<BitmapData> FlxGradient::createGradientBitmapData(int width, int height, List<int> colors, int chunkSize,
                                                      int rotation, bool interpolate) {
    auto bitmap = make<BitmapData>(width, height, true, 0);
    // Without colours the bitmap stays as it was made, filled with 0.
    if (!colors || colors.empty()) return bitmap;
    const double angle = rotation * std::numbers::pi / 180;
    const double across = std::cos(angle), down = std::sin(angle);
    // The extent of the picture along the direction: 100 by 50 pixels give 100 at 0 degrees and 50
    // at 90.
    const double length = std::fabs(bitmap->width() * across) + std::fabs(bitmap->height() * down);
    // A length of 50 in chunks of 10 gives bands 0 to 4. The small subtraction stops rounding
    // errors of the cosine and sine from adding another band.
    const double chunk = std::max(1, chunkSize), lastBand = std::ceil(length / chunk - 1e-6) - 1;
    const double lastColor = double(colors.size()) - 1;

    std::vector<std::uint32_t> bands;
    for (double band = 0; band <= lastBand; ++band) {
        const double part = lastBand > 0 ? band / lastBand : 0;
        if (!interpolate) {
            // Gives the colours about equal shares. The limit matters for the last band, where the
            // index would otherwise be one past the end.
            bands.push_back(std::uint32_t(colors[int(std::min(part * (lastColor + 1), lastColor))]));
            continue;
        }
        // With three colours, part 0.75 gives 1.5: halfway between colours 1 and 2.
        const int from = int(part * lastColor), to = std::min(from + 1, int(lastColor));
        bands.push_back(
            std::uint32_t(FlxColor::interpolate(colors[from], colors[to], part * lastColor - from)));
    }
    std::uint32_t* pixel = bitmap->image().pixels.data();
    const double middleX = bitmap->width() / 2.0, middleY = bitmap->height() / 2.0;
    for (int y = 0; y < bitmap->height(); ++y)
        for (int x = 0; x < bitmap->width(); ++x) {
            // Measures from the pixel's centre relative to the middle of the picture; half the
            // length is added so that the gradient starts at 0.
            const double place = (x + 0.5 - middleX) * across + (y + 0.5 - middleY) * down + length / 2;
            *pixel++ = bands[std::size_t(std::clamp(std::floor(place / chunk), 0.0, lastBand))];
        }
    return bitmap;
}

Ref<FlxSprite> FlxGradient::createGradientFlxSprite(int width, int height, List<int> colors, int chunkSize,
                                                    int rotation, bool interpolate) {
    auto sprite = make<FlxSprite>();
    sprite->set_pixels(createGradientBitmapData(width, height, colors, chunkSize, rotation, interpolate));
    return sprite;
}
