// Lua functions for keys and gamepads, save data, files, strings and random numbers.
#pragma once

struct ExtraFunctions {
    static void addLuaFunctions();
};
