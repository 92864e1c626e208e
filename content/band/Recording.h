#pragma once

#include "Sound.h"

class Score;

/// A score as it is played: the band, and the voices on tracks of their own.
struct Recording {
    explicit Recording(const Score& score, int passes = 1);

    /// All tracks as one, with their peak at half of what can be played, but for the score's level.
    Sound mixed(const Score& score) const;

    /// Bring the tracks to the loudness of a record, so that nothing is too loud even when all are heard.
    void master(const Score& score);

    Sound band, player, opponent;
};
