// The cache of graphics, available as `FlxG.bitmap`. It finds graphics by their key, so a bitmap without a
// key isn't cached.
#pragma once

#include "flixel/graphics/FlxGraphic.h"

class BitmapFrontEnd final : public Object {
public:
    static const Class& classTable();

    Ref<FlxGraphic> get(const std::string& key) const;
    // Adds a graphic or a bitmap to the cache. Without `unique`, returns the cached graphic with this key if
    // there is one.
    Ref<FlxGraphic> add(Value picture, bool unique = false, std::optional<std::string> key = {});
    // Returns the graphic for a picture, which may be a graphic, a bitmap or the path of a file. Returns null
    // for null and if the picture is missing.
    Ref<FlxGraphic> load(const Value& picture, bool unique = false, std::optional<std::string> key = {});
    Ref<FlxGraphic> create(int width, int height, int color, bool unique = false,
                           std::optional<std::string> key = {});
    bool checkCache(const std::string& key) const { return bool(get(key)); }
    List<std::string> keys() const;
    // Only removes the graphic from the cache. Sprites that show it keep it.
    void remove(Ref<FlxGraphic> graphic);
    void removeByKey(const std::string& key);
    void clearUnused();
    // Removes all graphics except those with `persist`.
    void clearCache();
    std::string uniqueKey(const std::string& start) const;

private:
    std::unordered_map<std::string, Ref<FlxGraphic>> graphics_;
};
