// The frames of a sheet, cut by a description: the text itself, or the id of an asset that holds it. Without
// a picture there are no frames, and no error; a broken description throws.
#pragma once

#include "flixel/graphics/frames/FlxFramesCollection.h"

class FlxAtlasFrames final : public FlxFramesCollection {
public:
    static const Class& classTable();

    // The picture is a graphic, bitmap or asset id.
    static Ref<FlxAtlasFrames> fromSparrow(const Value& picture, const std::string& description);
    // With `useFrameDuration` each frame lasts as long as the file says.
    static Ref<FlxAtlasFrames> fromTexturePackerJson(const Value& picture, const std::string& description,
                                                     bool useFrameDuration = false);
    // A line a frame: name = x y width height.
    static Ref<FlxAtlasFrames> fromSpriteSheetPacker(const Value& picture, const std::string& description);
};
