#pragma once

#include "Sound.h"

#include <algorithm>
#include <cmath>
#include <numbers>

/// Splits a signal at a frequency into the parts below, around and above it. With a higher quality, the
/// filter resonates more at that frequency.
class Filter {
public:
    Filter(double hertz, double quality = 0.7) { tune(hertz, quality); }

    void tune(double hertz, double quality) {
        const double g = std::tan(std::numbers::pi * std::min(hertz, 0.45 * sampleRate) / sampleRate);
        damping = 1 / quality;
        a1 = 1 / (1 + g * (g + damping));
        a2 = g * a1;
        a3 = g * a2;
    }

    void feed(double input) {
        const double difference = input - second;
        const double middle = a1 * first + a2 * difference;
        low = second + a2 * first + a3 * difference;
        first = 2 * middle - first;
        second = 2 * low - second;
        band = damping * middle;
        high = input - band - low;
    }

    double low = 0, band = 0, high = 0;

private:
    double damping = 0, a1 = 0, a2 = 0, a3 = 0, first = 0, second = 0;
};
