// Functions by which Lua scripts read keys, keep data of their own, use files and draw random numbers.
#pragma once

struct ExtraFunctions {
    static void addLuaFunctions();
};
