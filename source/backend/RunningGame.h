// What there is one of as long as the game runs, whatever screen it shows. Scripts find it in `Main`.
#pragma once

#include "debug/FPSCounter.h"

struct RunningGame {
    // Scripts, charts and the check for updates know the build by it.
    static inline std::string version = "Tweak 7 Hotfix 1";
    static inline Ref<FPSCounter> fpsVar; // over the game
};
