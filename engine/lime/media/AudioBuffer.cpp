#include "lime/media/AudioBuffer.h"

const Class& AudioBuffer::classTable() {
    static const Class& table = define<AudioBuffer, Object>("lime.media.AudioBuffer")
                                    .field("sampleRate", &AudioBuffer::sampleRate)
                                    .field("channels", &AudioBuffer::channels)
                                    .field("data", &AudioBuffer::data);
    return table;
}
