#include "display/Paint.h"

void paintOver(std::uint32_t& pixel, std::uint32_t color, double coverage) {
    const double above = std::clamp(coverage, 0.0, 1.0) * double(color >> 24) / 255;
    if (above <= 0) return;
    const double below = double(pixel >> 24) / 255 * (1 - above), alpha = above + below;
    std::uint32_t mixed = std::uint32_t(alpha * 255 + 0.5) << 24;
    for (int shift : {0, 8, 16})
        mixed |=
            std::uint32_t(
                (double(color >> shift & 255) * above + double(pixel >> shift & 255) * below) / alpha + 0.5)
            << shift;
    pixel = mixed;
}
