/*
 * Registers the audio classes and lets scripts reach FlxSound's one table both as
 * flixel.sound.FlxSound and under the alias flixel.system.FlxSound.
 */
#include "flixel/sound/registerSoundClasses.h"

#include "flixel/sound/FlxSoundGroup.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/system/FlxAssets.h"
#include "lime/media/AudioBuffer.h"
#include "openfl/media/Sound.h"

void registerSoundClasses() {
    registerClasses<AudioBuffer, FlxAssets, FlxSound, FlxSoundGroup, Sound, SoundFrontEnd>();
    Class::addAlias("flixel.system.FlxSound", FlxSound::classTable());
}
