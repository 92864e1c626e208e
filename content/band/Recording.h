#pragma once

#include "Sound.h"

class Score;

/// The sound of a score in three tracks: the band, the player's voice, and the voices of all other singers.
struct Recording {
    /// Play the score `passes` times without a break.
    explicit Recording(const Score& score, int passes = 1);

    /// Returns all tracks mixed into one. The peak is half of the greatest possible value, changed by the
    /// level of the first bar, which the score gives in dB.
    Sound mixed(const Score& score) const;

    /// Give the tracks the usual loudness of music. Played together, they don't exceed the greatest possible
    /// value.
    void master(const Score& score);

    Sound band, player, opponent;
};
