#pragma once

#include "Sound.h"

class Score;

/// The sound of a score: one track for the band and one for the voices of each side.
struct Recording {
    explicit Recording(const Score& score, int passes = 1);

    /// All tracks mixed into one. The peak is half of the greatest possible value, changed by the level that
    /// the score gives in dB.
    Sound mixed(const Score& score) const;

    /// Give the tracks the usual loudness of music. Played together, they don't exceed the greatest possible
    /// value.
    void master(const Score& score);

    Sound band, player, opponent;
};
