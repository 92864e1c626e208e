#pragma once

#include "Sound.h"

#include <cstdint>
#include <string>

/// One tone of an instrument, or one hit on a drum.
struct Stroke {
    double hertz = 0;
    double seconds = 0;  ///< until the tone is released; it may ring on
    double strength = 1; ///< about 1 for a strong tone, and lower for soft tones
    int lane = -1;       ///< decides which vowel a singer sings
    uint32_t seed = 1;   ///< for random numbers, so that no two strokes sound exactly alike
    double from = 0;     ///< hertz of the tone before, if this one is tied to it, else 0
};

enum class Role { drum, bass, chords, tune, voice };

/// A member of the band: how it sounds and where it sits.
struct Instrument {
    const char* name;
    Samples (*play)(const Stroke&);
    Role role;
    /// Semitones from the written to the played pitch. For chords, it is the middle of the range, and for a
    /// bass the lowest tone, both as MIDI numbers.
    int transposed;
    int fingers;      ///< tones in a whole chord
    double strum;     ///< seconds between the tones of a chord
    double loudness;  ///< in the mix, in dB
    double place;     ///< -1 left to 1 right
    double width;     ///< above 0: two players, this far to both sides of `place`
    double room;      ///< loudness of its echo, 0 to 1
    bool far = false; ///< plays from across the harbour: its echo lasts longer
};

/// Returns the instrument with this name, or null if there is none.
const Instrument* findInstrument(const std::string& name);
