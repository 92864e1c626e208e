/*
 * Runs the music, a list of other sounds and the master volume. play() and load() put their sounds
 * into `list`, while the music is a separate object that playMusic() reuses, so pause(), destroy()
 * and update() handle it apart. Volume changes from keys, scripts or the save end in
 * applyVolume(), which sets the Mixer and tells the callback. Key presses put the new values into
 * the data of a bound save, and update() flushes the save once the tray has disappeared.
 */
#include "flixel/sound/SoundFrontEnd.h"

#include "flixel/FlxG.h"
#include "flixel/group/FlxTypedGroup.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/FlxSoundGroup.h"
#include "flixel/system/FlxAssets.h"
#include "flixel/system/ui/FlxSoundTray.h"
#include "flixel/util/FlxSave.h"
#include "openfl/media/Sound.h"
#include "sound/Mixer.h"

#include <cmath>

const Class& SoundFrontEnd::classTable() {
    static const Class& table =
        define<SoundFrontEnd, Object>("flixel.system.frontEnds.SoundFrontEnd")
            .field("music", &SoundFrontEnd::music)
            .method("playMusic", &SoundFrontEnd::playMusic, {1, true, nullptr})
            .method("play", &SoundFrontEnd::play, {1, false, nullptr, true, nullptr})
            .method("load", &SoundFrontEnd::load, {1, false, nullptr, false, false, nullptr})
            .readOnly("list", &SoundFrontEnd::list)
            .method("pause", &SoundFrontEnd::pause)
            .method("resume", &SoundFrontEnd::resume)
            .method("destroy", &SoundFrontEnd::destroy, {false})
            .property("volume", &SoundFrontEnd::volume, &SoundFrontEnd::set_volume, &SoundFrontEnd::volume_)
            .property("muted", &SoundFrontEnd::muted, &SoundFrontEnd::set_muted, &SoundFrontEnd::muted_)
            .method("changeVolume", &SoundFrontEnd::changeVolume)
            .method("toggleMuted", &SoundFrontEnd::toggleMuted)
            .field("onVolumeChange", &SoundFrontEnd::onVolumeChange)
            .field("muteKeys", &SoundFrontEnd::muteKeys)
            .field("volumeUpKeys", &SoundFrontEnd::volumeUpKeys)
            .field("volumeDownKeys", &SoundFrontEnd::volumeDownKeys)
            .field("soundTrayEnabled", &SoundFrontEnd::soundTrayEnabled);
    return table;
}

SoundFrontEnd::SoundFrontEnd() : list(make<FlxTypedGroup>()), tray_(std::make_unique<FlxSoundTray>()) {}
SoundFrontEnd::~SoundFrontEnd() = default;

void SoundFrontEnd::playMusic(const Value& sound, double volume, bool looped,
                              const Ref<FlxSoundGroup>& group) {
    if (!music || music->isDestroyed()) music = make<FlxSound>();
    // Loading clears `onComplete` and cancels a fade of the previous music, which would otherwise
    // go on changing the volume set below. Without a `group`, the music leaves the group it was
    // in.
    music->loadEmbedded(sound, looped);
    music->persist = true;
    music->set_volume(volume);
    music->set_group(group);
    music->play();
}

Ref<FlxSound> SoundFrontEnd::play(const Value& sound, double volume, bool looped,
                                  const Ref<FlxSoundGroup>& group, bool autoDestroy,
                                  const Function<void()>& onComplete) {
    return load(sound, volume, looped, group, autoDestroy, true, onComplete);
}

Ref<FlxSound> SoundFrontEnd::load(const Value& sound, double volume, bool looped,
                                  const Ref<FlxSoundGroup>& group, bool autoDestroy, bool autoPlay,
                                  const Function<void()>& onComplete) {
    const auto player = make<FlxSound>();
    player->loadEmbedded(sound, looped, autoDestroy, onComplete);
    player->set_volume(volume);
    player->set_group(group);
    // Play before the check below, which asks playing() whether the sound could start. A sound
    // that isn't listed is still returned, so the caller doesn't get null.
    if (autoPlay) player->play();
    // With `autoDestroy`, don't list a sound that can't play, for example because its file is missing. It
    // would never end, and so never be removed.
    if (!autoDestroy || player->playing() || !autoPlay) list->add(player);
    return player;
}

void SoundFrontEnd::pause() {
    if (music) music->pauseWithAll();
    list->each<FlxSound>([](FlxSound& sound) { sound.pauseWithAll(); });
}

void SoundFrontEnd::resume() {
    if (music) music->resumeWithAll();
    list->each<FlxSound>([](FlxSound& sound) { sound.resumeWithAll(); });
}

void SoundFrontEnd::destroy(bool force) {
    if (music && (force || !music->persist)) {
        music->destroy();
        music = nullptr;
    }
    list->each<FlxSound>([&](FlxSound& sound) {
        if (!force && sound.persist) return;
        sound.destroy();
        list->remove(&sound, true);
    });
}

void SoundFrontEnd::set_volume(double volume) {
    volume_ = volume > 0 ? std::min(volume, 1.) : 0;
    applyVolume();
}

void SoundFrontEnd::set_muted(bool muted) {
    muted_ = muted;
    applyVolume();
}

void SoundFrontEnd::applyVolume() {
    // Muting doesn't touch `volume_`, so unmuting brings the old volume back.
    const double heard = muted_ ? 0 : volume_;
    Mixer::setVolume(heard);
    if (const auto callback = onVolumeChange) callback(heard);
}

void SoundFrontEnd::changeVolume(double by) {
    // Clear the flag directly, not through set_muted(), so that the Mixer and the callback get one
    // change with the new volume. From 0.95, a step of 0.1 gives 1.05, which set_volume() limits
    // to 1.
    muted_ = false;
    // Round, so that the errors of many small steps don't add up.
    set_volume(std::round((volume_ + by) * 100) / 100);
}

void SoundFrontEnd::toggleMuted() { set_muted(!muted_); }

// At most one action is taken per call, and muting comes first. A key list that is null counts as
// empty.
void SoundFrontEnd::checkVolumeKeys(const std::function<bool(int key)>& justPressed) {
    const auto pressed = [&](const List<int>& keys) {
        return keys && std::any_of(keys.begin(), keys.end(), justPressed);
    };
    if (pressed(muteKeys))
        toggleMuted();
    else if (pressed(volumeUpKeys))
        changeVolume(0.1);
    else if (pressed(volumeDownKeys))
        changeVolume(-0.1);
    else
        return;
    if (FlxG::save->isBound()) {
        FlxG::save->data.set("volume", volume_);
        FlxG::save->data.set("mute", muted_);
    }
    tray_->show(muted_ ? 0 : volume_);
    // The new volume is already set, so the beep lets the player hear it. `persist` keeps the beep
    // if the state changes meanwhile.
    if (soundTrayEnabled) play(FlxAssets::getSound("flixel/sounds/beep"))->persist = true;
}

void SoundFrontEnd::drawTray(const Target& window) {
    if (soundTrayEnabled) tray_->draw(window);
}

// Applies the saved volume as soon as FlxG::save is bound.
void SoundFrontEnd::readSaved() {
    // Go on only in the call where the save turns from unbound to bound. Otherwise each frame
    // would overwrite the volume with the saved one. A save that is unbound and later bound again
    // is read anew.
    const bool wasRead = std::exchange(savedRead_, FlxG::save->isBound());
    if (wasRead || !savedRead_) return;
    const Value volume = FlxG::save->data["volume"], muted = FlxG::save->data["mute"];
    if (!volume.isNull()) set_volume(volume.toFloat());
    if (!muted.isNull()) set_muted(muted.toBool());
}

void SoundFrontEnd::update(double elapsed) {
    readSaved();
    const bool wasShown = tray_->visible();
    tray_->update(elapsed);
    // Flush when the tray disappears, so that a quick series of key presses is written once.
    if (wasShown && !tray_->visible()) FlxG::save->flush();
    if (music && music->active()) music->update(elapsed);
    list->update(elapsed);
    // Sounds with `autoDestroy` destroy themselves in their update, so sweep the list after it.
    // Going backwards keeps the indexes of the entries that are still to be checked.
    for (int i = list->length() - 1; i >= 0; --i)
        if (const auto sound = list->at<FlxSound>(i); sound && sound->isDestroyed())
            list->remove(sound, true);
}
