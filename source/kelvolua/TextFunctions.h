// Functions by which Lua scripts create and change texts.
#pragma once

struct TextFunctions {
    static void addLuaFunctions();
};
