/*
 * Runs the registration of each part of the engine in a fixed order, beginning with the standard
 * and display classes and ending with video.
 */
#include "registerEngineClasses.h"

#include "flixel/registerFlixelClasses.h"
#include "flixel/sound/registerSoundClasses.h"
#include "flxanimate/registerAnimateClasses.h"
#include "hxvlc/registerVideoClasses.h"
#include "openfl/registerDisplayClasses.h"
#include "std/registerStandardClasses.h"

void registerEngineClasses() {
    registerStandardClasses();
    registerDisplayClasses();
    registerFlixelClasses();
    registerSoundClasses();
    registerAnimateClasses();
    registerVideoClasses();
}
