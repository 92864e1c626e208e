// The game's functions that every Lua script can call.
#pragma once

#include "core/core.h"

class LuaState;

struct LuaCallbacks {
    static Map all; // by name
    // Registers a function for all scripts that start later, and adds it to the running script `lua` as a
    // global.
    static void add(LuaState& lua, const std::string& name, const Value& function);
};
