// A plain container for display objects. FlxSprite, the sprite of the game's world, isn't related to it.
#pragma once

#include "openfl/display/DisplayObjectContainer.h"

class Sprite : public DisplayObjectContainer {
public:
    static const Class& classTable();
    bool mouseEnabled = true, mouseChildren = true; // have no effect, but scripts may set them
};
