// The note types that the game itself knows. Older charts name them by their place in this list.
#pragma once

#include "core/core.h"

struct NoteTypes {
    static inline List<std::string> builtIn = {"",          "Alt Animation", "Hey!",
                                               "Hurt Note", "GF Sing",       "No Animation"};
};
