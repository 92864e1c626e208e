// What the next change of screens leaves out. Each flag holds for one change.
#pragma once

#include "core/core.h"

struct FlxTransitionableState {
    static const Class& classTable();
    static inline bool skipNextTransIn = false;  // the old screen goes without its fade-out
    static inline bool skipNextTransOut = false; // the new screen comes without its fade-in
    // Both: the next change of screens is seen at once.
    static void skipFades() { skipNextTransIn = skipNextTransOut = true; }
};
