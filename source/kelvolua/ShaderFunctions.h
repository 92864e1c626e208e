// Functions by which Lua scripts draw sprites with the shaders of mods.
#pragma once

#include "core/core.h"

class FlxRuntimeShader;

struct ShaderFunctions {
    static const Class& classTable();
    static void addLuaFunctions();
    // The shader of the sprite with this name. Null if it has none, or a shader of another class.
    static Ref<FlxRuntimeShader> getShader(const std::string& object);
};
