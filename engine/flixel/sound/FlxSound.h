// A player of sounds. Times are milliseconds. One without data answers everything and stays silent.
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

    // A `Sound`, an asset id or null.
    FlxSound* loadEmbedded(const Value& sound, bool looped = false, bool autoDestroy = false,
                           const Function<void()>& onComplete = nullptr);
    // Not forced, a playing one plays on, and a paused one or one whose time was written goes on from there.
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
    // As it is heard now. Writing it acts at once, playing or not.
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
    // With group and master volume.
    double getActualVolume() const;
    // The loudness of the data where it plays now, 0 to 1.
    double amplitude() const;

    // At every natural end; of a looped one, too.
    Function<void()> onComplete;
    bool persist = false, autoDestroy = false;
    std::string name;
    const Ref<Sound>& sound() const { return sound_; }

    void update(double elapsed) override;
    void kill() override;
    void destroy() override;

    // Part of pausing all sounds: only those that played go on later.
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
    double length_ = 0, time_ = 0; // the latter while not playing
    double volume_ = 1, pan_ = 0, pitch_ = 1;
    bool playing_ = false, paused_ = false, pausedWithAll_ = false;
    bool timeWritten_ = false; // since it last stopped
    bool looped_ = false;
    double loopTime_ = 0;
    std::optional<double> endTime_;
};
