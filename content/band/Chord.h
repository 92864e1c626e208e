#pragma once

#include <string>
#include <vector>

/// Remove the name of a note, such as "F#", from the start of a text. Returns its semitones above C.
int takeNote(std::string& text);

/// A chord by its name, such as "F#m7" or "G/B".
struct Chord {
    explicit Chord(std::string name);

    /// Returns the pitches of the chord's tones, all within an octave near `middle`. Arranges them so that
    /// they are close to the pitches in `before`, the performer's last chord.
    std::vector<int> voiced(const std::vector<int>& before, int middle) const;
    /// The highest tone of the chord that is at least a third lower than `pitch`.
    int below(int pitch) const;

    int root = 0, bass = 0;     ///< in semitones above C
    std::vector<int> intervals; ///< in semitones from the root
};
