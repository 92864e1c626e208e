// An OpenAL source, which plays sound, with the buffers that are queued on it. The number of sources is
// limited.
#pragma once

#include <AL/al.h>
#include <AL/alc.h>

#include <AL/alext.h>

#include <cstdint>
#include <utility>
#include <vector>

struct Channel {
    Channel();
    ~Channel();
    Channel(const Channel&) = delete;

    // Returns how far the source has played, in seconds from the start of its queue, and what the sound
    // card's clock showed at that moment, in seconds.
    std::pair<double, double> offset() const;
    bool stopped() const;
    void queue(ALuint buffer, const std::vector<float>& stereo, int sampleRate);
    // Removes the played buffers from the queue. Returns how many frames they held.
    std::int64_t unqueuePlayed();
    void clear();

    ALuint source = 0;        // 0 when no source was left
    std::vector<ALuint> free; // buffers that aren't queued

private:
    std::vector<ALuint> buffers_;
};
