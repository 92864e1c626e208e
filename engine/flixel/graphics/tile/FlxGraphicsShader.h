// A shader for sprites, the base of the game's own.
#pragma once

#include "flixel/system/FlxShader.h"

class FlxGraphicsShader : public FlxShader {
public:
    static const Class& classTable();
};
