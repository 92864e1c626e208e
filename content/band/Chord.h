#pragma once

#include <string>
#include <vector>

/// Take a note's letter and signs from the start of a text: C is 0, B 11.
int takeNote(std::string& text);

/// A chord by its name, such as "F#m7" or "G/B".
struct Chord {
    explicit Chord(std::string name);

    /// Its tones within an octave, laid so that they move as little as possible from those held before.
    std::vector<int> voiced(const std::vector<int>& before, int middle) const;
    /// Its next tone that is at least a third lower.
    int below(int pitch) const;

    int root = 0, bass = 0;
    std::vector<int> intervals; ///< in semitones from the root
};
