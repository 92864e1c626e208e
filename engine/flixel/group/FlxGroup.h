// Adds nothing to FlxTypedGroup, but scripts know both names.
#pragma once

#include "flixel/group/FlxTypedGroup.h"

class FlxGroup : public FlxTypedGroup {
public:
    static const Class& classTable();
};
