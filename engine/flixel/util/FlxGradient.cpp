#include "flixel/util/FlxGradient.h"

#include "flixel/FlxSprite.h"
#include "flixel/util/FlxColor.h"
#include "openfl/display/BitmapData.h"

#include <cmath>
#include <numbers>

const Class& FlxGradient::classTable() {
    static const Class& table =
        define<FlxGradient>("flixel.util.FlxGradient")
            .staticMethod("createGradientFlxSprite", &createGradientFlxSprite, {1, 90, true});
    return table;
}

Ref<FlxSprite> FlxGradient::createGradientFlxSprite(int width, int height, const List<int>& colors,
                                                    int chunkSize, double rotation, bool interpolate) {
    const Ref<BitmapData> bitmap = make<BitmapData>(width, height, true, 0);
    Image& image = bitmap->image();
    const double angle = rotation * std::numbers::pi / 180, across = std::cos(angle), down = std::sin(angle);
    const double extent = std::fabs(across) * image.width + std::fabs(down) * image.height;
    const double band = std::max(chunkSize, 1), lastBand = std::max(std::ceil(extent / band - 1e-6) - 1, 0.0);

    const auto colorOf = [&](double position) {
        const double part = lastBand > 0 ? std::clamp(std::floor(position / band) / lastBand, 0.0, 1.0) : 0;
        const int count = int(colors.size());
        if (!interpolate) return colors[std::min(int(part * count), count - 1)];
        const double place = part * (count - 1);
        const int first = int(place);
        return FlxColor::interpolate(colors[first], colors[std::min(first + 1, count - 1)], place - first);
    };
    if (colors && !colors.empty())
        for (int y = 0; y < image.height; ++y)
            for (int x = 0; x < image.width; ++x)
                image.pixels[std::size_t(y) * image.width + x] =
                    std::uint32_t(colorOf((x + 0.5 - image.width / 2.0) * across +
                                          (y + 0.5 - image.height / 2.0) * down + extent / 2));
    return make<FlxSprite>(0, 0, bitmap);
}
