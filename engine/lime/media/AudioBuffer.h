// The decoded samples of a sound: 16 bits each, the low byte first, channels interleaved.
#pragma once

#include "openfl/utils/ByteArray.h"

class AudioBuffer final : public Object {
public:
    static const Class& classTable();
    int sampleRate = 0, channels = 0;
    Ref<ByteArray> data;
};
