// The pieces of a figure in its sprite maps, by name.
#pragma once

#include "flixel/graphics/frames/FlxFramesCollection.h"

class FlxAnimateFrames final : public FlxFramesCollection {
public:
    static const Class& classTable();

    // `map` is the JSON text of a sprite map, or its parsed content.
    static Ref<FlxAnimateFrames> fromSpriteMap(const Value& map, const Value& picture);
    static Ref<FlxAnimateFrames> fromSparrow(const std::string& text, const Value& picture);

    // 0.5 when the picture was exported at half size.
    double resolution = 1;
};
