// The contents of one sound file. Plain data: any thread may load and read it.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// Reads the samples of a sound. Each reader has its own position. Positions and counts are in frames; a frame
// is one sample of each channel.
class SoundReader {
public:
    virtual ~SoundReader() = default;
    virtual void seek(std::int64_t frame) = 0;
    // Writes interleaved samples from -1 to 1 and returns the number of frames. This is less than requested
    // only at the end of the sound, or where the file is broken.
    virtual std::size_t read(float* samples, std::size_t frames) = 0;
};

class SoundData {
public:
    ~SoundData() { delete ready_.load(); }
    // Reads Ogg Vorbis, MP3, WAV and the other formats of libsndfile. Null when the file is missing or
    // broken; the log tells what is wrong with a broken file.
    static std::shared_ptr<const SoundData> load(std::string_view path);
    static std::shared_ptr<const SoundData> fromSamples(int sampleRate, int channels,
                                                        std::vector<float> samples);

    int sampleRate() const { return sampleRate_; }
    int channels() const { return channels_; }
    std::int64_t frames() const { return frames_; }
    double seconds() const { return double(frames_) / sampleRate_; }
    // The reader must not outlive the data.
    std::unique_ptr<SoundReader> open() const;
    // Keeps a reader that is no longer needed, for the next open().
    void giveBack(std::unique_ptr<SoundReader> reader) const;
    // The whole sound as interleaved samples of 16 bits, the low byte first.
    std::string decode() const;

private:
    SoundData() = default;
    // Throws a runtime_error that tells what is wrong.
    static std::shared_ptr<const SoundData> parse(std::string bytes);
    // An unused reader for the next open(), because creating one takes long. May be null.
    mutable std::atomic<SoundReader*> ready_ = nullptr;

    // Short sounds are kept decoded in `samples_`. Long sounds are kept as their file in `bytes_`, which is
    // decoded while they play.
    std::string bytes_;
    std::vector<float> samples_;
    int sampleRate_ = 0, channels_ = 0;
    std::int64_t frames_ = 0;
};
