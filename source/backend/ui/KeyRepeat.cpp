#include "backend/ui/KeyRepeat.h"

#include <algorithm>
#include <cmath>

int keyRepeats(double& heldFor, double elapsed, double delay, double rate) {
    const auto repeats = [&] { return int(std::floor(std::max(0.0, heldFor - delay) * rate)); };
    const int before = repeats();
    heldFor += elapsed;
    return repeats() - before;
}
