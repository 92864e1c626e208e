// Lua functions for the music and for sounds with a tag. An empty tag stands for the music, except in
// playSound() and getSoundPitch().
#include "backend/MusicBeatState.h"
#include "backend/Paths.h"
#include "flixel/FlxG.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/tweens/FlxTween.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/LuaUtils.h"
#include "kelvolua/SongScripts.h"
#include "kelvolua/TambloLua.h"
#include "openfl/media/Sound.h"

namespace {
std::string keyOf(const std::string& tag) { return LuaUtils::formatVariable("sound_" + tag); }
Ref<FlxSound> tagged(const std::string& tag) {
    return MusicBeatState::getVariables().get(keyOf(tag)).to<Ref<FlxSound>>();
}
Ref<FlxSound> find(const std::string& tag) { return tag.empty() ? FlxG::sound->music : tagged(tag); }

void playMusic(const std::string& music, double volume, bool loop) {
    FlxG::sound->playMusic(Paths::music(music), volume, loop);
}

std::optional<std::string> playSound(const std::string& name, double volume, const std::string& tag,
                                     bool loop) {
    const Ref<Sound> data = Paths::sound(name);
    const std::string file = "sounds/" + name + "." + Paths::SOUND_EXT;
    if (!Paths::has(file, "SOUND")) TambloLua::luaError("playSound: There is no sound " + file);
    if (tag.empty()) {
        FlxG::sound->play(data, volume);
        return {};
    }
    const Map variables = MusicBeatState::getVariables();
    const std::string key = keyOf(tag);
    if (const Value old = variables.get(key); !old.isNull()) {
        old.call("stop");
        old.call("destroy");
    }
    const auto onComplete = [variables, key, tag, loop, scripts = Weak<SongScripts>(SongScripts::instance)] {
        if (!loop) variables.remove(key);
        if (const auto running = scripts.lock()) running->callOnLuas("onSoundFinished", {Value(tag)});
    };
    variables.set(key, FlxG::sound->play(data, volume, loop, nullptr, true, onComplete));
    return key;
}

void stopSound(const std::string& tag) {
    const Ref<FlxSound> sound = find(tag);
    if (!sound) return;
    sound->stop();
    if (!tag.empty()) MusicBeatState::getVariables().remove(keyOf(tag));
}

void pauseSound(const std::string& tag) {
    if (const Ref<FlxSound> sound = find(tag)) sound->pause();
}
void resumeSound(const std::string& tag) {
    if (const Ref<FlxSound> sound = find(tag)) sound->play();
}

void soundFadeIn(const std::string& tag, double duration, double from, double to) {
    if (const Ref<FlxSound> sound = find(tag)) sound->fadeIn(duration, from, to);
}
void soundFadeOut(const std::string& tag, double duration, double to) {
    if (const Ref<FlxSound> sound = find(tag)) sound->fadeOut(duration, to);
}
void soundFadeCancel(const std::string& tag) {
    if (const Ref<FlxSound> sound = find(tag); sound && sound->fadeTween) sound->fadeTween->cancel();
}

double getSoundVolume(const std::string& tag) {
    const Ref<FlxSound> sound = find(tag);
    return sound ? sound->volume() : 0;
}
void setSoundVolume(const std::string& tag, double volume) {
    if (const Ref<FlxSound> sound = find(tag)) sound->set_volume(volume);
}
double getSoundTime(const std::string& tag) {
    const Ref<FlxSound> sound = find(tag);
    return sound ? sound->time() : 0;
}
void setSoundTime(const std::string& tag, double time) {
    if (const Ref<FlxSound> sound = find(tag)) sound->set_time(time);
}

// Unlike the other functions, this one can't read the music: an empty tag returns 1.
double getSoundPitch(const std::string& tag) {
    const Ref<FlxSound> sound = tagged(tag);
    return sound ? sound->pitch() : 1;
}
void setSoundPitch(const std::string& tag, double pitch, bool doPause) {
    const Ref<FlxSound> sound = find(tag);
    if (!sound || !(pitch > 0)) return;
    const bool goesOn = doPause && sound->playing();
    if (doPause) sound->pause();
    sound->set_pitch(pitch);
    if (goesOn) sound->play();
}
}

void LuaFunctions::addSounds() {
    add("playMusic", &playMusic, {1, false});
    add("playSound", &playSound, {1, nullptr, false});
    add("stopSound", &stopSound);
    add("pauseSound", &pauseSound);
    add("resumeSound", &resumeSound);
    add("soundFadeIn", &soundFadeIn, {0, 1});
    add("soundFadeOut", &soundFadeOut, {0});
    add("soundFadeCancel", &soundFadeCancel);
    add("getSoundVolume", &getSoundVolume);
    add("setSoundVolume", &setSoundVolume);
    add("getSoundTime", &getSoundTime);
    add("setSoundTime", &setSoundTime);
    add("getSoundPitch", &getSoundPitch);
    add("setSoundPitch", &setSoundPitch, {false});
}
