// The door to screens that the game may lack, by the full names of their classes.
#pragma once

#include "core/core.h"

struct Screens {
    static bool has(const std::string& name);
    // Goes to a screen, or opens a sub-screen over the current one. Without it there is only the cancel
    // sound, and false.
    static bool open(const std::string& name, std::initializer_list<Value> arguments = {});
};
