// Shapes with smooth edges, painted into pictures in memory.
#pragma once

#include "display/Image.h"

#include <algorithm>

// Blends a colour over a pixel. `coverage` says how much of the pixel the colour covers, 0 to 1.
void paintOver(std::uint32_t& pixel, std::uint32_t color, double coverage = 1);

// Paints a shape. `distance(x, y)` returns how many pixels a point lies outside of the shape, negative
// inside. The whole shape must lie within the given box.
template<class F>
void paintShape(Image& image, double left, double top, double right, double bottom, std::uint32_t color,
                F&& distance) {
    const auto bound = [](double place, int size) { return int(std::clamp(place, 0.0, double(size))); };
    const int firstX = bound(left - 1, image.width), lastX = bound(right + 2, image.width);
    const int firstY = bound(top - 1, image.height), lastY = bound(bottom + 2, image.height);
    for (int y = firstY; y < lastY; ++y)
        for (int x = firstX; x < lastX; ++x)
            paintOver(image.pixels[std::size_t(y) * std::size_t(image.width) + std::size_t(x)], color,
                      0.5 - distance(x + 0.5, y + 0.5));
}
