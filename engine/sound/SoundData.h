// The contents of one sound file. Plain data: any thread may load and read it.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// Reads samples from a position of its own. All counts are frames: one sample of each channel.
class SoundReader {
public:
    virtual ~SoundReader() = default;
    virtual void seek(std::int64_t frame) = 0;
    // Interleaved, -1 to 1. Fewer than asked for only at the end or where the file is broken.
    virtual std::size_t read(float* samples, std::size_t frames) = 0;
};

class SoundData {
public:
    ~SoundData() { delete ready_.load(); }
    // Ogg Vorbis, WAV, MP3 and what else libsndfile reads. Null for a missing or broken file; the log
    // tells what is wrong with the latter.
    static std::shared_ptr<const SoundData> load(std::string_view path);
    static std::shared_ptr<const SoundData> fromSamples(int sampleRate, int channels,
                                                        std::vector<float> samples);

    int sampleRate() const { return sampleRate_; }
    int channels() const { return channels_; }
    std::int64_t frames() const { return frames_; }
    double seconds() const { return double(frames_) / sampleRate_; }
    // The reader must not outlive the data.
    std::unique_ptr<SoundReader> open() const;
    // From who is done with it, for the next who opens the data.
    void giveBack(std::unique_ptr<SoundReader> reader) const;
    // All of it, interleaved, 16 bits each, the low byte first.
    std::string decode() const;

private:
    SoundData() = default;
    // Throws a runtime_error that tells what is wrong.
    static std::shared_ptr<const SoundData> parse(std::string bytes);
    // Opening takes long, so a reader that nobody uses waits for the next who asks.
    mutable std::atomic<SoundReader*> ready_ = nullptr;

    // Short sounds are kept decoded, long ones as their file, which is decoded while they play.
    std::string bytes_;
    std::vector<float> samples_;
    int sampleRate_ = 0, channels_ = 0;
    std::int64_t frames_ = 0;
};
