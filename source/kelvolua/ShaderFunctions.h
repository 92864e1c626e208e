// Functions by which Lua scripts put shaders of mods on sprites.
#pragma once

#include "core/core.h"

class FlxRuntimeShader;

struct ShaderFunctions {
    static const Class& classTable();
    static void implement();
    // Null when the sprite has none that takes values by name.
    static Ref<FlxRuntimeShader> getShader(const std::string& object);
};
