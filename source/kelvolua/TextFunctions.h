// Functions by which Lua scripts make and shape texts.
#pragma once

struct TextFunctions {
    static void implement();
};
