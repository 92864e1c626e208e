// Things that exist once while the game runs, on every screen. Scripts see them as statics of `Main`.
#pragma once

#include "debug/FPSCounter.h"

struct RunningGame {
    // The name of this build. The update check compares it; scripts can read it, and the chart editor writes
    // it into converted charts.
    static inline std::string version = "Tweak 7 Hotfix 1";
    static inline Ref<FPSCounter> fpsVar; // shown above every screen
};
