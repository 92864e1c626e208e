// Draws shapes with soft edges into pixels.
#pragma once

#include "display/Image.h"

#include <algorithm>
#include <cmath>

// A colour laid over another, both with straight alpha.
std::uint32_t blendOver(std::uint32_t below, std::uint32_t color, double coverage = 1);

// Blends a colour into all pixels between these edges, as far as `isInside(x, y)` answers true within them.
template<class Inside>
void drawShape(Image& image, double left, double top, double right, double bottom, std::uint32_t color,
               Inside isInside) {
    constexpr int steps = 4; // each way, within one pixel
    const auto bounded = [](double edge, int size) { return int(std::clamp(edge, 0.0, double(size))); };
    const int lastX = bounded(std::ceil(right), image.width),
              lastY = bounded(std::ceil(bottom), image.height);
    for (int y = bounded(std::floor(top), image.height); y < lastY; ++y)
        for (int x = bounded(std::floor(left), image.width); x < lastX; ++x) {
            int hits = 0;
            for (int i = 0; i < steps * steps; ++i)
                hits += isInside(x + (i % steps + 0.5) / steps, y + (i / steps + 0.5) / steps);
            if (hits == 0) continue;
            std::uint32_t& pixel = image.pixels[std::size_t(y) * image.width + x];
            pixel = blendOver(pixel, color, double(hits) / (steps * steps));
        }
}
