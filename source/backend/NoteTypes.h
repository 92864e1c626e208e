// The built-in note types. Older charts have an index into this list instead of the name.
#pragma once

#include "core/core.h"

struct NoteTypes {
    static inline List<std::string> builtIn = {"",          "Alt Animation", "Hey!",
                                               "Hurt Note", "GF Sing",       "No Animation"};
};
