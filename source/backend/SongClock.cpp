#include "backend/SongClock.h"

#include "backend/Conductor.h"
#include "flixel/FlxG.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "sound/Mixer.h"

#include <cmath>

double SongClock::lead(double rate) { return Mixer::delay() * 1000 * rate; }

void SongClock::waitForMusic() { silentAt_ = FlxG::sound->music->time(); }

void SongClock::follow(double elapsed, double rate, double ease) {
    double& now = Conductor::songPosition;
    const double time = FlxG::sound->music->time(), heard = time + Conductor::offset;
    if (silentAt_ && FlxG::sound->music->playing() && time <= *silentAt_) {
        now = std::min(now, heard);
        return;
    }
    const double behind = heard - now;
    const bool begins = std::exchange(silentAt_, std::nullopt).has_value();
    // A long frame took more than `elapsed` says, by which the notes would lag behind.
    const bool wasLong = elapsed >= FlxG::maxElapsed * FlxG::timeScale;
    const bool jumps = begins || behind > (wasLong ? 0 : 50 * rate);
    // If it is this frame that hung, the next one brings the keys that were pressed meanwhile, and no note
    // may have gone by before.
    isLate_ = jumps && !begins && !wasLong && !isLate_;
    if (isLate_) return;
    now = jumps ? heard : heard - behind * std::exp(-ease * elapsed);
    if (now - heard > 1000 * rate) now -= 1000;
}
