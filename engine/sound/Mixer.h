// The sound card and the clock that all sounds run by. Without a card there is silence, but time goes on.
#pragma once

#include <filesystem>

class Mixer {
public:
    enum class Output {
        Card,
        // Renders only what endFrame() asks for, as fast as it can.
        Virtual
    };
    // Without a call the first sound opens the card.
    static void open(Output output);
    static void close();

    // Starts together what was asked to play in this frame, then renders its length on a virtual output.
    static void endFrame(double seconds);
    // Everything stands still, the clock too, until it is switched back.
    static void setSuspended(bool suspended);

    // Seconds that the output has played so far: smooth, and never running backwards.
    static double now();

    // Writes what a virtual output renders from here on to a WAV file; an empty path ends it.
    static void record(const std::filesystem::path& file);
};
