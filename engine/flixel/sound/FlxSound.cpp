/*
 * Plays one sound through a Voice and keeps the state that scripts see, such as position, volume,
 * loop range and fade. loadEmbedded() makes the voice, start() begins playing, and halt() ends it
 * and clears the state flags together. While the sound plays, its position comes from the voice;
 * otherwise it is in `time_`. update() has to be called regularly, because the end of the sound is
 * noticed there. `playing_` is true only while there is a voice, so time(), amplitude() and
 * update() use the voice without a check.
 */
#include "flixel/sound/FlxSound.h"

#include "flixel/FlxG.h"
#include "flixel/sound/FlxSoundGroup.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/system/FlxAssets.h"
#include "flixel/tweens/FlxTween.h"
#include "openfl/media/Sound.h"
#include "sound/SoundData.h"
#include "sound/Voice.h"

#include <cmath>

const Class& FlxSound::classTable() {
    static const Class& table =
        define<FlxSound, FlxBasic>("flixel.sound.FlxSound")
            .constructor<>()
            .method("loadEmbedded", &FlxSound::loadEmbedded, {false, false, nullptr})
            .method("play", &FlxSound::play, {false, 0, nullptr})
            .method("pause", &FlxSound::pause)
            .method("resume", &FlxSound::resume)
            .method("stop", &FlxSound::stop)
            .method("fadeIn", &FlxSound::fadeIn, {1, 0, 1, nullptr})
            .method("fadeOut", &FlxSound::fadeOut, {1, 0, nullptr})
            .field("fadeTween", &FlxSound::fadeTween)
            .property("playing", &FlxSound::playing)
            .property("time", &FlxSound::time, &FlxSound::set_time, &FlxSound::time_)
            .property("length", &FlxSound::length)
            .property("volume", &FlxSound::volume, &FlxSound::set_volume, &FlxSound::volume_)
            .property("pan", &FlxSound::pan, &FlxSound::set_pan, &FlxSound::pan_)
            .property("pitch", &FlxSound::pitch, &FlxSound::set_pitch, &FlxSound::pitch_)
            .property("looped", &FlxSound::looped, &FlxSound::set_looped, &FlxSound::looped_)
            .property("loopTime", &FlxSound::loopTime, &FlxSound::set_loopTime, &FlxSound::loopTime_)
            .property("endTime", &FlxSound::endTime, &FlxSound::set_endTime, &FlxSound::endTime_)
            .property("group", &FlxSound::group, &FlxSound::set_group, &FlxSound::group_)
            .method("getActualVolume", &FlxSound::getActualVolume)
            .property("amplitude", &FlxSound::amplitude)
            .field("onComplete", &FlxSound::onComplete)
            .field("persist", &FlxSound::persist)
            .field("autoDestroy", &FlxSound::autoDestroy)
            .field("name", &FlxSound::name);
    return table;
}

FlxSound::FlxSound() = default;
FlxSound::~FlxSound() = default;

// Volume, pan and group outlive a new sound, while pitch, loop time and end time go back to their
// defaults. stop() comes first, because it has to silence the old voice before that is replaced. A
// destroyed object stays as it is.
FlxSound* FlxSound::loadEmbedded(const Value& sound, bool looped, bool autoDestroy,
                                 const Function<void()>& onComplete) {
    if (isDestroyed()) return this;
    stop();
    dropFade();
    sound_ = sound.isText() ? FlxAssets::getSound(sound.asText()) : sound.to<Ref<Sound>>();
    voice_ = sound_ && sound_->data() ? std::make_unique<Voice>(sound_->data()) : nullptr;
    length_ = sound_ ? sound_->length() : 0;
    this->autoDestroy = autoDestroy;
    this->onComplete = onComplete;
    looped_ = looped;
    loopTime_ = 0;
    endTime_ = std::nullopt;
    pitch_ = 1;
    applyVolume();
    set_pan(pan_);
    return this;
}

FlxSound* FlxSound::play(bool forceRestart, double startTime, std::optional<double> endTime) {
    if (!voice_ || (playing_ && !forceRestart)) return this;
    // Example: paused at 1500 with an end time of 4000, play() goes on from 1500 and keeps 4000.
    // play(true) instead starts at 0 and clears the end time.
    const bool goesOn = !forceRestart && (paused_ || timeWritten_);
    if (endTime || !goesOn) endTime_ = endTime;
    start(goesOn ? time_ : startTime);
    return this;
}

FlxSound* FlxSound::pause() {
    if (!playing_) return this;
    // Read the position before halt(), since time() asks the voice only while `playing_` is set.
    // Set `paused_` after it, since halt() clears that flag.
    time_ = time();
    halt();
    paused_ = true;
    return this;
}

FlxSound* FlxSound::resume() {
    if (paused_) start(time_);
    return this;
}

FlxSound* FlxSound::stop() {
    halt();
    time_ = 0;
    return this;
}

void FlxSound::start(double time) {
    halt();
    applyRange();
    voice_->start(time / 1000);
    playing_ = true;
}

void FlxSound::halt() {
    if (voice_) voice_->stop();
    playing_ = paused_ = pausedWithAll_ = timeWritten_ = false;
}

void FlxSound::pauseWithAll() {
    if (!playing_) return;
    pause();
    // Set after pause(), whose halt() clears the flag. A later stop() or play() clears it too, so
    // resumeWithAll() then leaves the sound alone.
    pausedWithAll_ = true;
}

void FlxSound::resumeWithAll() {
    if (pausedWithAll_) resume();
}

double FlxSound::time() const { return playing_ ? voice_->position() * 1000 : time_; }

// Limits the time to the range from 0 to `length_`; NaN becomes 0. A playing voice jumps there at
// once. Otherwise `timeWritten_` makes the next play() begin at that time.
void FlxSound::set_time(double time) {
    time = time > 0 ? std::min(time, length_) : 0;
    if (playing_) {
        voice_->start(time / 1000);
    } else {
        time_ = time;
        timeWritten_ = true;
    }
}

void FlxSound::set_volume(double volume) {
    volume_ = volume > 0 ? std::min(volume, 1.) : 0;
    applyVolume();
}

// The master volume isn't part of the gain, because SoundFrontEnd gives it to the Mixer. A volume
// of 0.5 in a group with 0.8 gives a gain of 0.4.
void FlxSound::applyVolume() {
    if (voice_) voice_->setGain(volume_ * (group_ ? group_->volume() : 1));
}

double FlxSound::getActualVolume() const {
    const double master = FlxG::sound->muted() ? 0 : FlxG::sound->volume();
    return volume_ * (group_ ? group_->volume() : 1) * master;
}

void FlxSound::set_pan(double pan) {
    pan_ = pan > -1 ? std::min(pan, 1.) : -1;
    if (voice_) voice_->setPan(pan_);
}

void FlxSound::set_pitch(double pitch) {
    if (!(pitch > 0) || std::isinf(pitch)) return;
    pitch_ = pitch;
    if (voice_) voice_->setPitch(pitch);
}

void FlxSound::set_looped(bool looped) {
    looped_ = looped;
    applyRange();
}

void FlxSound::set_loopTime(double time) {
    loopTime_ = time;
    applyRange();
}

void FlxSound::set_endTime(std::optional<double> time) {
    endTime_ = time;
    applyRange();
}

void FlxSound::applyRange() {
    if (voice_) voice_->setRange(looped_, loopTime_ / 1000, endTime_.value_or(0) / 1000);
}

void FlxSound::set_group(Ref<FlxSoundGroup> group) {
    if (group == group_) return;
    // Change `group_` before telling the groups. FlxSoundGroup::add() and remove() can call
    // set_group() in turn, and the new value ends that recursion.
    const Ref<FlxSoundGroup> old = std::exchange(group_, group);
    if (old) old->remove(this);
    if (group) group->add(this);
    applyVolume();
}

double FlxSound::amplitude() const { return playing_ ? voice_->peak() : 0; }

FlxSound* FlxSound::fadeIn(double duration, double from, double to,
                           const Function<void(Ref<FlxTween>)>& onComplete) {
    play();
    fade(duration, from, to, onComplete);
    return this;
}

FlxSound* FlxSound::fadeOut(double duration, double to, const Function<void(Ref<FlxTween>)>& onComplete) {
    fade(duration, volume_, to, onComplete);
    return this;
}

void FlxSound::fade(double duration, double from, double to,
                    const Function<void(Ref<FlxTween>)>& onComplete) {
    dropFade();
    // The tween is given only the end value, so the volume has to be at `from` before the tween is
    // made.
    set_volume(from);
    fadeTween = FlxTween::tween(this, {{"volume", to}}, duration, {.onComplete = onComplete});
}

void FlxSound::dropFade() {
    if (const auto fade = std::exchange(fadeTween, nullptr)) fade->cancel();
}

void FlxSound::update(double /*elapsed*/) {
    if (!playing_ || voice_->takeEnds() == 0) return;
    // Call the callback only once in a frame, even if a short loop has ended several times.
    const bool over = !voice_->running();
    if (over) {
        // Settle the state before the callback, so that it can call play() again. halt() leaves
        // `timeWritten_` false, so that play() begins at its `startTime`, not at the end.
        halt();
        time_ = endTime_ ? std::min(*endTime_, length_) : length_;
    }
    // Call a copy, because the callback may load another sound or destroy this one, which replaces
    // `onComplete`. A sound that the callback has restarted isn't destroyed below.
    if (const Function<void()> callback = onComplete) callback();
    if (over && autoDestroy && !playing_) destroy();
}

void FlxSound::kill() {
    stop();
    FlxBasic::kill();
}

void FlxSound::destroy() {
    // Save the position while the voice still exists, so that time() can still return it
    // afterwards.
    if (playing_) time_ = time();
    halt();
    voice_ = nullptr;
    sound_ = nullptr;
    dropFade();
    onComplete = nullptr;
    set_group(nullptr);
    FlxBasic::destroy();
}
