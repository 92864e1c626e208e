// `FlxG.sound`: the music, all other sounds, the master volume.
#pragma once

#include "core/core.h"

#include <functional>
#include <memory>

class FlxSound;
class FlxSoundGroup;
class FlxSoundTray;
class FlxTypedGroup;
struct Target;

class SoundFrontEnd : public Object {
public:
    static const Class& classTable();
    SoundFrontEnd();
    ~SoundFrontEnd() override;

    // One object for good, once there was music.
    Ref<FlxSound> music;
    // A `Sound`, an asset id or null.
    void playMusic(const Value& sound, double volume = 1, bool looped = true,
                   const Ref<FlxSoundGroup>& group = nullptr);
    Ref<FlxSound> play(const Value& sound, double volume = 1, bool looped = false,
                       const Ref<FlxSoundGroup>& group = nullptr, bool autoDestroy = true,
                       const Function<void()>& onComplete = nullptr);
    Ref<FlxSound> load(const Value& sound, double volume = 1, bool looped = false,
                       const Ref<FlxSoundGroup>& group = nullptr, bool autoDestroy = false,
                       bool autoPlay = false, const Function<void()>& onComplete = nullptr);

    // Who isn't listed here is neither paused nor destroyed with the others.
    Ref<FlxTypedGroup> list;
    // All of them; resume() only those that were paused so.
    void pause();
    void resume();
    // Those that don't persist; with force all.
    void destroy(bool force = false);

    double volume() const { return volume_; }
    void set_volume(double volume);
    bool muted() const { return muted_; }
    void set_muted(bool muted);
    void changeVolume(double by);
    void toggleMuted();
    Function<void(double)> onVolumeChange;

    List<int> muteKeys{48}, volumeUpKeys{107, 187}, volumeDownKeys{109, 189};
    bool soundTrayEnabled = true;

    // The frame's part: keys first, then ends, their callbacks and fades.
    void checkVolumeKeys(const std::function<bool(int key)>& justPressed);
    void update(double elapsed);
    // The overlay that a volume key brings.
    void drawTray(const Target& window);

private:
    void applyVolume();
    void readSaved();

    std::unique_ptr<FlxSoundTray> tray_;
    bool savedRead_ = false;

    double volume_ = 1;
    bool muted_ = false;
};
