// The sounds and the music of menus.
#pragma once

#include "core/core.h"

class Sound;

// `name` is the name of the file, such as "scrollMenu", "confirmMenu" or "cancelMenu".
void playSound(const std::string& name, double volume = 1);

// Returns music that will be looped. Null if the file is missing, not the beep that replaces other missing
// sounds, because the beep would repeat for ever.
Ref<Sound> loopedMusic(const std::string& name);
void playMenuMusic(double volume = 1);
// Does nothing if any music is playing.
void playMenuMusicIfSilent();
