// The frames of a sprite sheet. A description says where each frame lies. It is given as text, or as the id
// of an asset that contains the text. All functions here return null if there is no picture, and throw if the
// description is broken.
#pragma once

#include "flixel/graphics/frames/FlxFramesCollection.h"

class FlxAtlasFrames final : public FlxFramesCollection {
public:
    static const Class& classTable();

    // The picture is a graphic, a bitmap or the path of a file. The description is XML with a <SubTexture>
    // for each frame.
    static Ref<FlxAtlasFrames> fromSparrow(const Value& picture, const std::string& description);
    // With `useFrameDuration`, each frame is shown for as long as the description says.
    static Ref<FlxAtlasFrames> fromTexturePackerJson(const Value& picture, const std::string& description,
                                                     bool useFrameDuration = false);
    // The description has one line for each frame: name = x y width height.
    static Ref<FlxAtlasFrames> fromSpriteSheetPacker(const Value& picture, const std::string& description);
};
