// The music, other sounds and the master volume, available as `FlxG.sound`.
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

    // Null until music plays. playMusic() uses the same object again, unless it was destroyed.
    Ref<FlxSound> music;
    // `sound` is a `Sound`, the path of a file, or null.
    void playMusic(const Value& sound, double volume = 1, bool looped = true,
                   const Ref<FlxSoundGroup>& group = nullptr);
    Ref<FlxSound> play(const Value& sound, double volume = 1, bool looped = false,
                       const Ref<FlxSoundGroup>& group = nullptr, bool autoDestroy = true,
                       const Function<void()>& onComplete = nullptr);
    Ref<FlxSound> load(const Value& sound, double volume = 1, bool looped = false,
                       const Ref<FlxSoundGroup>& group = nullptr, bool autoDestroy = false,
                       bool autoPlay = false, const Function<void()>& onComplete = nullptr);

    // The sounds that play() and load() have made, until they are destroyed.
    Ref<FlxTypedGroup> list;
    // Pause and resume the music and all sounds in the list, but no sounds that were made in another way.
    // resume() doesn't resume sounds that were already paused before pause().
    void pause();
    void resume();
    // Destroys the music and all sounds in the list. Keeps those with `persist`, unless `force` is true.
    void destroy(bool force = false);

    double volume() const { return volume_; }
    void set_volume(double volume);
    bool muted() const { return muted_; }
    void set_muted(bool muted);
    void changeVolume(double by);
    void toggleMuted();
    Function<void(double)> onVolumeChange; // gets the volume, or 0 while muted
    // Codes of FlxKey: by default the keys 0, + and -.
    List<int> muteKeys{48}, volumeUpKeys{107, 187}, volumeDownKeys{109, 189};
    bool soundTrayEnabled = true;

    // Called in each frame, in this order. update() also calls the callbacks of sounds that have ended.
    void checkVolumeKeys(const std::function<bool(int key)>& justPressed);
    void update(double elapsed);
    // Draws the overlay that appears when a volume key is pressed.
    void drawTray(const Target& window);

private:
    void applyVolume();
    void readSaved();

    std::unique_ptr<FlxSoundTray> tray_;
    bool savedRead_ = false;

    double volume_ = 1;
    bool muted_ = false;
};
