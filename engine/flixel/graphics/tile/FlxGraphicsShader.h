// A shader for sprites. The game's own shaders derive from it.
#pragma once

#include "flixel/system/FlxShader.h"

class FlxGraphicsShader : public FlxShader {
public:
    static const Class& classTable();
};
