// Plays one sound: reads its data ahead, hands the data to the sound card and tracks the position. If no
// channel is free, the position advances silently.
#pragma once

#include "sound/Timeline.h"

#include <memory>
#include <vector>

struct Channel;
class SoundData;
class SoundReader;

class Voice {
public:
    explicit Voice(std::shared_ptr<const SoundData> data);
    ~Voice();
    Voice(const Voice&) = delete;

    // Positions are in seconds. The sound starts at the end of the frame, together with all others that were
    // started in this frame. If another sound is playing at `position` with the same pitch, this one starts
    // exactly in sync with it.
    void start(double position);
    double position();
    void stop();
    bool running() const { return state_ != State::Stopped; }
    // Returns how often the sound has reached its end since the last call. A sound that isn't looped counts
    // as running until this is called after its end.
    int takeEnds();

    void setGain(double gain);
    void setPan(double pan);
    void setPitch(double pitch);
    // The sound plays to `end`, and then again from `loopBegin` if it is looped. Both are in seconds. If
    // `end` is 0 or less, it means the end of the data.
    void setRange(bool looped, double loopBegin, double end);

    // The loudest sample around the current position, 0 to 1.
    double peak();

private:
    friend class Mixer;
    enum class State { Stopped, Waiting, Running };

    // The caller holds the mixer's lock for all of these.
    double secondsAt(double played) const;
    double played();
    double played(double now);
    // The position that the card is mixing now, in seconds. It's heard a little later.
    double mixedPosition() const;
    void place(double position);
    void begin();
    // Starts again at the end of the frame with a new queue, from the position that was reached at the time
    // `now`.
    void restart(double now);
    void feed(int buffers = 4);
    bool fill(unsigned buffer);
    void detach();
    void apply();
    Timeline timelineFrom(std::int64_t start) const;

    std::shared_ptr<const SoundData> data_;
    std::unique_ptr<SoundReader> reader_;
    std::unique_ptr<Channel> channel_;
    State state_ = State::Stopped;

    double gain_ = 1, pan_ = 0, pitch_ = 1;
    bool looped_ = false;
    double loopBegin_ = 0, end_ = 0;

    Timeline timeline_;
    // These count frames since the start: how many were read from the data, how many were played and removed
    // from the queue, and how many were heard.
    std::int64_t read_ = 0, unqueued_ = 0;
    double heard_ = 0;
    double since_ = 0; // Mixer::now() when heard_ was last updated
    std::int64_t readerPosition_ = -1;
    std::int64_t endsTold_ = 0; // how many ends takeEnds() has returned
    Voice* leader_ = nullptr;   // the voice to start in sync with

    struct Loudness {
        std::int64_t until;
        float peak;
    };
    std::vector<Loudness> loudness_;
};
