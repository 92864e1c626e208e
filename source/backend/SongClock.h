// Moves Conductor::songPosition with the music that is heard.
#pragma once

#include <optional>

class SongClock {
public:
    // Milliseconds of the song that go by until what starts now has gone through the sound card and is heard.
    static double lead(double rate);
    // The music was started or moved: the clock waits at its time until it is heard.
    void waitForMusic();
    // Another `elapsed` seconds at this rate. `ease` is how fast small differences go, in 1 / s.
    void follow(double elapsed, double rate, double ease);

private:
    std::optional<double> silentAt_; // the time at which the music still stands, in milliseconds
    bool isLate_ = false;            // since the last frame, which hung
};
