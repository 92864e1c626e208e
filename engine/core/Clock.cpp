/*
 * Counts seconds from program start on a steady clock until makeVirtual() freezes the count, which
 * then moves by advance() alone.
 */
#include "core/Clock.h"

#include <chrono>

namespace {
const auto start = std::chrono::steady_clock::now();
bool isVirtualTime = false;
double virtualTime = 0;
}

double Clock::now() {
    if (isVirtualTime) return virtualTime;
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

bool Clock::isVirtual() { return isVirtualTime; }

void Clock::makeVirtual() {
    // Read before the flag is set, while now() still returns real time, so the clock continues
    // without a jump.
    virtualTime = now();
    isVirtualTime = true;
}

void Clock::advance(double seconds) { virtualTime += seconds; }
