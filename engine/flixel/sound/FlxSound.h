// Plays a sound. Times are in milliseconds, but the durations of fades are in seconds. If there is no sound
// to play, for example because its file is missing, all functions can still be called, but nothing is heard.
#pragma once

#include "flixel/FlxBasic.h"

#include <memory>
#include <optional>

class FlxSoundGroup;
class FlxTween;
class Sound;
class Voice;

class FlxSound : public FlxBasic {
public:
    static const Class& classTable();
    FlxSound();
    ~FlxSound() override;

    // Sets the sound to play: a `Sound`, the path of a file, or null for none.
    FlxSound* loadEmbedded(const Value& sound, bool looped = false, bool autoDestroy = false,
                           const Function<void()>& onComplete = nullptr);
    // Without `forceRestart`, a sound that is playing continues, and a paused sound, or one whose time was
    // set while it wasn't playing, starts from its current time instead of `startTime`.
    FlxSound* play(bool forceRestart = false, double startTime = 0,
                   std::optional<double> endTime = std::nullopt);
    FlxSound* pause();
    FlxSound* resume();
    FlxSound* stop();
    FlxSound* fadeIn(double duration = 1, double from = 0, double to = 1,
                     const Function<void(Ref<FlxTween>)>& onComplete = nullptr);
    FlxSound* fadeOut(double duration = 1, double to = 0,
                      const Function<void(Ref<FlxTween>)>& onComplete = nullptr);

    Ref<FlxTween> fadeTween;

    bool playing() const { return playing_; }
    // The position that is heard now. It can also be set while the sound isn't playing.
    double time() const;
    void set_time(double time);
    double length() const { return length_; }

    double volume() const { return volume_; }
    void set_volume(double volume);
    double pan() const { return pan_; }
    void set_pan(double pan);
    double pitch() const { return pitch_; }
    void set_pitch(double pitch);

    bool looped() const { return looped_; }
    void set_looped(bool looped);
    double loopTime() const { return loopTime_; }
    void set_loopTime(double time);
    std::optional<double> endTime() const { return endTime_; }
    void set_endTime(std::optional<double> time);

    Ref<FlxSoundGroup> group() const { return group_; }
    void set_group(Ref<FlxSoundGroup> group);
    // `volume` multiplied by the group's volume and the master volume.
    double getActualVolume() const;
    // How loud the sound's data is at the current position, 0 to 1. This doesn't depend on the volume.
    double amplitude() const;

    // Called each time the sound reaches its end, also if it is looped. Not called by stop().
    Function<void()> onComplete;
    // `persist` keeps the sound when the state changes. `autoDestroy` destroys it when it has ended.
    bool persist = false, autoDestroy = false;
    std::string name;
    const Ref<Sound>& sound() const { return sound_; }

    void update(double elapsed) override;
    void kill() override;
    void destroy() override;

    // Called by FlxG.sound.pause() and resume(). resumeWithAll() doesn't resume a sound that was already
    // paused before pauseWithAll().
    void pauseWithAll();
    void resumeWithAll();
    void applyVolume();

private:
    void start(double time);
    void halt();
    void applyRange();
    void dropFade();
    void fade(double duration, double from, double to, const Function<void(Ref<FlxTween>)>& onComplete);

    Ref<Sound> sound_;
    std::unique_ptr<Voice> voice_;
    Ref<FlxSoundGroup> group_;
    double length_ = 0, time_ = 0; // `time_` is valid only while the sound isn't playing
    double volume_ = 1, pan_ = 0, pitch_ = 1;
    bool playing_ = false, paused_ = false, pausedWithAll_ = false;
    bool timeWritten_ = false; // whether the time was set since the sound stopped
    bool looped_ = false;
    double loopTime_ = 0;
    std::optional<double> endTime_;
};
