// Keeps Conductor::songPosition in time with the music that the player hears.
#pragma once

#include <optional>

class SongClock {
public:
    // How long the sound card delays music that starts now. In milliseconds of the song, at this playback
    // rate.
    static double lead(double rate);
    // Call this after starting or moving the music. The clock then waits until the music is heard.
    void waitForMusic();
    // Moves songPosition closer to the music. Call this in each frame, after adding the frame's time to
    // songPosition. Small differences shrink smoothly, faster with a higher `ease` (in 1/s). After a slow
    // frame, the clock jumps to the music.
    void follow(double elapsed, double rate, double ease);

private:
    std::optional<double> silentAt_; // the music's position while the clock waits, in milliseconds
    bool isLate_ = false;            // the last frame was too slow, and the clock hasn't jumped yet
};
