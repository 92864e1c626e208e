// Adds nothing to FlxTypedSpriteGroup, but scripts know both names.
#pragma once

#include "flixel/group/FlxTypedSpriteGroup.h"

class FlxSpriteGroup : public FlxTypedSpriteGroup {
public:
    static const Class& classTable();
};
