/*
 * Wraps an OpenAL source and the four buffers that feed it. Buffers go from `free` into the
 * source's queue, and unqueuePlayed() or clear() brings them back.
 */
#include "sound/Channel.h"

Channel::Channel() {
    // Discards an older error, so that the check below concerns only the new source.
    alGetError();
    alGenSources(1, &source);
    if (alGetError() != AL_NO_ERROR) {
        // 0 marks a channel that got no source; the destructor then has nothing to delete.
        source = 0;
        return;
    }
    buffers_.resize(4);
    alGenBuffers(ALsizei(buffers_.size()), buffers_.data());
    free = buffers_;
    // OpenAL lists its resamplers by quality: use the last, which is the best.
    alSourcei(source, AL_SOURCE_RESAMPLER_SOFT, alGetInteger(AL_NUM_RESAMPLERS_SOFT) - 1);
}

Channel::~Channel() {
    if (!source) return;
    // OpenAL doesn't delete buffers that are still attached to a source.
    clear();
    alDeleteSources(1, &source);
    alDeleteBuffers(ALsizei(buffers_.size()), buffers_.data());
}

std::pair<double, double> Channel::offset() const {
    static const auto read = reinterpret_cast<LPALGETSOURCEDVSOFT>(alGetProcAddress("alGetSourcedvSOFT"));
    ALdouble values[2] = {};
    // Reads the position and the device's clock together, both in seconds.
    read(source, AL_SEC_OFFSET_CLOCK_SOFT, values);
    return {values[0], values[1]};
}

bool Channel::stopped() const {
    ALint state = AL_STOPPED;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state == AL_STOPPED;
}

void Channel::queue(ALuint buffer, const std::vector<float>& stereo, int sampleRate) {
    alBufferData(buffer, AL_FORMAT_STEREO_FLOAT32, stereo.data(), ALsizei(stereo.size() * sizeof(float)),
                 sampleRate);
    alSourceQueueBuffers(source, 1, &buffer);
}

std::int64_t Channel::unqueuePlayed() {
    ALint count = 0;
    alGetSourcei(source, AL_BUFFERS_PROCESSED, &count);
    std::int64_t frames = 0;
    for (; count > 0; --count) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(source, 1, &buffer);
        ALint bytes = 0;
        alGetBufferi(buffer, AL_SIZE, &bytes);
        // A frame is two floats, 8 bytes, so 32768 bytes are 4096 frames.
        frames += bytes / ALint(2 * sizeof(float));
        free.push_back(buffer);
    }
    return frames;
}

void Channel::clear() {
    // The queue can't be removed while the source plays. Afterwards the source is in its initial
    // state, for which stopped() returns false.
    alSourceRewind(source);
    alSourcei(source, AL_BUFFER, 0);
    free = buffers_;
}
