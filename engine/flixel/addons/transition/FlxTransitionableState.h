// Skips the fades of the next change of states. Each flag works only once.
#pragma once

#include "core/core.h"

struct FlxTransitionableState {
    static const Class& classTable();
    static inline bool skipNextTransIn = false;  // no fade-out of the old state
    static inline bool skipNextTransOut = false; // no fade-in of the new state
    // Skips both fades, so that the next state appears immediately.
    static void skipFades() { skipNextTransIn = skipNextTransOut = true; }
};
