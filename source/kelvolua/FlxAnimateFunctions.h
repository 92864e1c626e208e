// Functions by which Lua scripts create and animate figures that consist of many pieces.
#pragma once

struct FlxAnimateFunctions {
    static void addLuaFunctions();
};
