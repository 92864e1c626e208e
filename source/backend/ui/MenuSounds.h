// The sounds of menus and the music under them.
#pragma once

#include "core/core.h"

class Sound;

// By the name of its file, such as "scrollMenu", "confirmMenu" and "cancelMenu".
void playSound(const std::string& name, double volume = 1);

// For music that plays over and over: a file that is missing is silence, where the beep would go on and on.
Ref<Sound> loopedMusic(const std::string& name);
void playMenuMusic(double volume = 1);
// Leaves any other music alone.
void playMenuMusicIfSilent();
