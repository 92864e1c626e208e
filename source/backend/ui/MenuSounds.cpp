#include "backend/ui/MenuSounds.h"

#include "backend/Paths.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "openfl/media/Sound.h"

void playSound(const std::string& name, double volume) { FlxG::sound->play(Paths::sound(name), volume); }

Ref<Sound> loopedMusic(const std::string& name) {
    const Ref<Sound> music = Paths::returnSound("music/" + name, {}, true, false);
    if (!music) trace("SOUND NOT FOUND: music/" + name);
    return music;
}

void playMenuMusic(double volume) { FlxG::sound->playMusic(loopedMusic("freakyMenu"), volume); }

void playMenuMusicIfSilent() {
    if (!FlxG::sound->music || !FlxG::sound->music->playing()) playMenuMusic();
}
