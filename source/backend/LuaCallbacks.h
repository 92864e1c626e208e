// The game's functions that every Lua script can call.
#pragma once

#include "core/core.h"

class LuaState;

struct LuaCallbacks {
    static Map all; // by name
    // For all scripts, and at once as a global of this one.
    static void add(LuaState& lua, const std::string& name, const Value& function);
};
