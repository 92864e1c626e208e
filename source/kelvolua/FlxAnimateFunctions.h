// Lua functions that create and animate sprites from animation atlases: figures made of many pieces.
#pragma once

struct FlxAnimateFunctions {
    static void addLuaFunctions();
};
