// Functions by which Lua scripts make and animate figures of many pieces.
#pragma once

struct FlxAnimateFunctions {
    static void implement();
};
