#pragma once

#include <cstddef>
#include <vector>

constexpr int sampleRate = 44100;

using Samples = std::vector<float>;

/// A stereo recording.
struct Sound {
    explicit Sound(size_t length = 0) : left(length), right(length) {}

    size_t size() const { return left.size(); }

    /// Mix a sound into this one; what lies beyond the end is lost.
    void add(const Samples& samples, size_t start, double gain, double place);
    void add(const Sound& sound, double gain);
    void scale(double gain);
    void fadeOut(double seconds);

    double peak() const;
    double loudness() const; ///< of its loud passages, as the ear weighs it: 1 is a full sine

    Samples left, right;
};

/// What comes back from the walls of a room in which a sound rings for so many seconds.
Sound room(const Sound& sound, double seconds);

/// Even out loud and soft passages, as far as a listener expects of a record.
void compress(Sound& sound);

/// More air above a frequency, by so many decibels, and nothing below what loudspeakers can play.
void brighten(Sound& sound, double hertz, double decibels);

/// Play a sound softer where one of others sounds.
void duck(Sound& sound, const std::vector<const Sound*>& under);

/// Turn all tracks down, together and for a moment, where their sum would go beyond the ceiling.
void limit(const std::vector<Sound*>& tracks, double ceiling);
