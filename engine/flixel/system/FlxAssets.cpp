/*
 * Turns a sound id into a Sound, either from a file or by returning a beep that is computed once,
 * at the first call, and then shared.
 */
#include "flixel/system/FlxAssets.h"

#include "openfl/media/Sound.h"
#include "sound/SoundData.h"

#include <cmath>
#include <numbers>

namespace {

// Makes 3675 frames, a twelfth of a second, of 880 Hz with a quieter octave above. `left` falls
// from 1 towards 0, so halfway the factor 0.3 has shrunk to 0.075.
Ref<Sound> beep() {
    constexpr int RATE = 44100, FRAMES = RATE / 12;
    std::vector<float> samples;
    for (int i = 0; i < FRAMES; ++i) {
        const double phase = 2 * std::numbers::pi * 880 * i / RATE, left = 1 - double(i) / FRAMES;
        samples.push_back(float(0.3 * left * left * (std::sin(phase) + 0.3 * std::sin(2 * phase))));
    }
    return Sound::fromData(SoundData::fromSamples(RATE, 1, std::move(samples)));
}

}

const Class& FlxAssets::classTable() {
    static const Class& table =
        define<FlxAssets>("flixel.system.FlxAssets").staticMethod("getSound", &FlxAssets::getSound);
    return table;
}

Ref<Sound> FlxAssets::getSound(const std::string& id) {
    static const Ref<Sound> beepSound = beep();
    return id == "flixel/sounds/beep" ? beepSound : Sound::fromFile(id);
}
