/*
 * Turns an exported sprite map, or a Sparrow atlas, into a collection of named frames on one
 * picture. Both static functions first read the description of the pieces, then make the
 * collection on the picture's graphic and fill it. They return null when the picture or the atlas
 * can't be loaded, so callers have to check the result.
 */
#include "flxanimate/frames/FlxAnimateFrames.h"

#include "core/Json.h"
#include "flixel/FlxG.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"
#include "flixel/system/frontEnds/BitmapFrontEnd.h"

const Class& FlxAnimateFrames::classTable() {
    static const Class& table =
        define<FlxAnimateFrames, FlxFramesCollection>("flxanimate.frames.FlxAnimateFrames")
            .constructor<Ref<FlxGraphic>>({nullptr})
            .staticMethod("fromSpriteMap", &fromSpriteMap)
            .staticMethod("fromSparrow", &fromSparrow);
    return table;
}

Ref<FlxAnimateFrames> FlxAnimateFrames::fromSpriteMap(const Value& map, const Value& picture) {
    // Text is parsed here; any other value is taken as content that is already parsed.
    const Value data = map.isText() ? parseJson(map.asText()) : map;
    const auto pieces = data.get("ATLAS").get("SPRITES").to<List<Value>>();
    // Checked before the picture is loaded, so a map without its list throws even if the picture
    // is missing too.
    if (!pieces) throw Error("Broken sprite map: no sprites");
    const Ref<FlxGraphic> graphic = FlxG::bitmap->load(picture);
    if (!graphic) return nullptr;
    const auto frames = make<FlxAnimateFrames>(graphic);
    for (const Value& entry : pieces) {
        const Value piece = entry.get("SPRITE");
        const auto number = [&](const char* name) { return piece.get(name).toFloat(); };
        frames->addFrame(piece.get("name").to<std::string>(), number("x"), number("y"), number("w"),
                         number("h"), piece.get("rotated").toBool());
    }
    // Anything that isn't above zero leaves the default of 1.
    if (const double resolution = data.get("meta").get("resolution").toFloat(); resolution > 0)
        frames->resolution = resolution;
    return frames;
}

Ref<FlxAnimateFrames> FlxAnimateFrames::fromSparrow(const std::string& text, const Value& picture) {
    const Ref<FlxAtlasFrames> pieces = FlxAtlasFrames::fromSparrow(picture, text);
    if (!pieces) return nullptr;
    const auto frames = make<FlxAnimateFrames>(pieces->parent);
    frames->addAtlas(pieces);
    return frames;
}
