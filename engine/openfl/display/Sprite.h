#pragma once

#include "openfl/display/DisplayObjectContainer.h"

class Sprite : public DisplayObjectContainer {
public:
    static const Class& classTable();
    bool mouseEnabled = true, mouseChildren = true;
};
