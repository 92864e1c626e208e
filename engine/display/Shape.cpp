#include "display/Shape.h"

std::uint32_t blendOver(std::uint32_t below, std::uint32_t color, double coverage) {
    const double over = (color >> 24) / 255.0 * coverage;
    const double under = (below >> 24) / 255.0 * (1 - over);
    const double alpha = over + under;
    if (alpha <= 0) return 0;
    std::uint32_t blended = std::uint32_t(std::lround(alpha * 255)) << 24;
    for (const int shift : {16, 8, 0}) {
        const double channel = ((color >> shift & 0xFF) * over + (below >> shift & 0xFF) * under) / alpha;
        blended |= std::uint32_t(std::lround(channel)) << shift;
    }
    return blended;
}
