#pragma once

#include "Chord.h"
#include "Score.h"

#include <map>
#include <string>
#include <vector>

/// The melodies and grooves in a score's text, and the order in which they are played. perform() turns them
/// into the tones of each performer.
struct Arrangement {
    struct Melody {
        int steps = 0;
        std::vector<Tone> tones;
    };

    struct Act {
        std::string performer, melody;
        bool below; ///< plays a second voice below the melody
    };

    /// A few bars with the same groove.
    struct Line {
        int steps() const { return int(bars.size()) * Score::stepsPerBar; }
        const Chord& chordAt(int step) const;

        std::string groove;
        int raised = 0; ///< semitones by which the line sounds higher
        std::vector<std::vector<Chord>> bars;
        std::vector<Act> acts;
    };

    struct Groove {
        std::map<std::string, std::string> patterns; ///< by performer
        double level = 0;                            ///< in dB
    };

    /// The strength of a tone that starts at this step. Tones on a beat are stronger.
    static double accent(int step);

    /// Reverse every melody, and the chords in each line.
    void turnRound();
    /// Add the bars, with their levels and the tones of all performers, to the score.
    void perform(Score& score) const;

    std::vector<int> scale, mode; ///< if `mode` isn't empty, its tones replace those of `scale`, in order
    std::map<std::string, Melody> melodies;
    std::map<std::string, Groove> grooves;
    std::vector<Line> form;

private:
    /// Add to `part` what `performer` plays in a line of the form. `line` is the index of the line, `start`
    /// its first step in the score, and `hand` has the pitches of the performer's last chord.
    void accompany(std::vector<Tone>& part, const std::string& performer, const std::string& pattern,
                   size_t line, int start, std::vector<int>& hand) const;
    /// Returns the pitch that a character in the pattern of a bass stands for.
    int bass(char character, const Chord& chord, const Chord& next, int lowest) const;
    /// Returns the tone of `mode` that replaces this pitch, or the pitch itself if there is none.
    int inMode(int pitch) const;
};
