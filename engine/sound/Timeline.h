// Converts the number of frames played so far to a position in the sound, loops included. Positions are in
// frames, too.
#pragma once

#include <algorithm>
#include <cstdint>

struct Timeline {
    std::int64_t start = 0, loopBegin = 0, end = 0;
    bool looped = false;

    // Frames that are played until the end is reached for the first time.
    std::int64_t firstRound() const { return std::max<std::int64_t>(0, end - start); }
    // How often the end has been reached.
    std::int64_t rounds(std::int64_t played) const {
        if (played < firstRound()) return 0;
        return looped ? 1 + (played - firstRound()) / (end - loopBegin) : 1;
    }
    std::int64_t position(std::int64_t played) const {
        if (played < firstRound()) return start + played;
        return looped ? loopBegin + (played - firstRound()) % (end - loopBegin) : end;
    }
    // Frames from the current position to the end.
    std::int64_t remaining(std::int64_t played) const { return end - position(played); }
};
