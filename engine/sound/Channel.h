// One of the card's voices with the buffers that are queued on it.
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

    // Seconds from the head of the queue, and what the card's clock showed there.
    std::pair<double, double> offset() const;
    bool stopped() const;
    void queue(ALuint buffer, const std::vector<float>& stereo, int sampleRate);
    // The number of frames that have left the queue.
    std::int64_t unqueuePlayed();
    void clear();

    ALuint source = 0; // 0 when the card has no more
    std::vector<ALuint> free;

private:
    std::vector<ALuint> buffers_;
};
