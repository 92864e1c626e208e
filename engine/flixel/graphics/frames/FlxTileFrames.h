// The frames of a picture that is cut into tiles of equal size, row by row.
#pragma once

#include "flixel/graphics/frames/FlxFramesCollection.h"

class FlxTileFrames final : public FlxFramesCollection {
public:
    static const Class& classTable();
    // If the picture's size isn't a multiple of `size`, the rest at the right and bottom is left out.
    static Ref<FlxTileFrames> fromGraphic(Ref<FlxGraphic> graphic, Ref<FlxPoint> size);
    static Ref<FlxTileFrames> cut(Ref<FlxGraphic> graphic, int width, int height);
};
