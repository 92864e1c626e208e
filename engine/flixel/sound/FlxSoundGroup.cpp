/*
 * Keeps a list of sounds and gives them a common volume factor. A sound and its group refer to
 * each other, so add() and remove() also update the sound through set_group(), which calls back
 * into them. The membership checks end that exchange.
 */
#include "flixel/sound/FlxSoundGroup.h"

const Class& FlxSoundGroup::classTable() {
    static const Class& table =
        define<FlxSoundGroup, Object>("flixel.sound.FlxSoundGroup")
            .constructor<double>({1})
            .field("sounds", &FlxSoundGroup::sounds)
            .method("add", &FlxSoundGroup::add)
            .method("remove", &FlxSoundGroup::remove)
            .method("pause", &FlxSoundGroup::pause)
            .method("resume", &FlxSoundGroup::resume)
            .property("volume", &FlxSoundGroup::volume, &FlxSoundGroup::set_volume, &FlxSoundGroup::volume_);
    return table;
}

void FlxSoundGroup::add(Ref<FlxSound> sound) {
    if (!sound || sounds.contains(sound)) return;
    sounds.push(sound);
    sound->set_group(this);
}

void FlxSoundGroup::remove(Ref<FlxSound> sound) {
    // If set_group() has already moved the sound to another group, leave its new group alone.
    if (sounds.remove(sound) && sound->group() == this) sound->set_group(nullptr);
}

void FlxSoundGroup::pause() {
    sounds.walk([](const Ref<FlxSound>& sound) { sound->pause(); });
}

// Also resumes a sound that was paused by itself before pause().
void FlxSoundGroup::resume() {
    sounds.walk([](const Ref<FlxSound>& sound) { sound->resume(); });
}

void FlxSoundGroup::set_volume(double volume) {
    volume_ = volume > 0 ? std::min(volume, 1.) : 0;
    sounds.walk([](const Ref<FlxSound>& sound) { sound->applyVolume(); });
}
