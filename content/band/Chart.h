#pragma once

#include <string>

class Score;

enum class Difficulty { easy, normal, hard };

/// Returns the text of a song's chart file. The hard chart has all tones that are sung. The easy and normal
/// charts leave out some of the player's tones.
std::string chart(const Score& score, Difficulty difficulty);
