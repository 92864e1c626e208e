// The sounds and the music of menus.
#pragma once

#include "core/core.h"

class Sound;

// `name` is the name of the file, such as "scrollMenu", "confirmMenu" or "cancelMenu".
void playSound(const std::string& name, double volume = 1);

// Returns music that will be looped. If the file is missing, returns null and not the usual beep, which would
// repeat for ever.
Ref<Sound> loopedMusic(const std::string& name);
void playMenuMusic(double volume = 1);
// Does nothing if any music is playing.
void playMenuMusicIfSilent();
