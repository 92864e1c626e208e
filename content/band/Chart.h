#pragma once

#include <string>

class Score;

enum class Difficulty { easy, normal, hard };

/// The chart of a song as the game reads it. Hard has every tone that is sung; the others keep those that
/// are far enough from one another.
std::string chart(const Score& score, Difficulty difficulty);
