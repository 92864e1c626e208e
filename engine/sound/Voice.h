// One sound being played: reads its data ahead, hands them to the card and knows how far it is. Without a
// free channel it runs on unheard.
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

    // Both in seconds. It begins with all others at the end of the frame, and where another one is just now,
    // it falls in with that one to the sample.
    void start(double position);
    double position();
    void stop();
    bool running() const { return state_ != State::Stopped; }
    // How often the end was reached since the last call. At the end it stops, unless it is looped.
    int takeEnds();

    void setGain(double gain);
    void setPan(double pan);
    void setPitch(double pitch);
    // Seconds; an end of 0 or below is that of the data.
    void setRange(bool looped, double loopBegin, double end);

    // The loudest sample around the present position.
    double peak();

private:
    friend class Mixer;
    enum class State { Stopped, Waiting, Running };

    // All of these hold the mixer's lock.
    double secondsAt(double played) const;
    double played();
    double played(double now);
    // What the card mixes next, which is heard a little later.
    double mixedPosition() const;
    void place(double position);
    void begin();
    // Goes on from where it is at the end of the frame, with a new queue.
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
    // Counted in frames since the start: what was read, what has left the queue, what was heard at last.
    std::int64_t read_ = 0, unqueued_ = 0;
    double heard_ = 0;
    double since_ = 0; // the clock when heard_ was taken
    std::int64_t readerPosition_ = -1;
    std::int64_t endsTold_ = 0;
    Voice* leader_ = nullptr;

    struct Loudness {
        std::int64_t until;
        float peak;
    };
    std::vector<Loudness> loudness_;
};
