// The graphics cache: every graphic by key, generated ones too.
#pragma once

#include "flixel/graphics/FlxGraphic.h"

class BitmapFrontEnd final : public Object {
public:
    static const Class& classTable();

    Ref<FlxGraphic> get(const std::string& key) const;
    // A graphic or a bitmap. Without `unique`, equal keys give the same graphic.
    Ref<FlxGraphic> add(Value picture, bool unique = false, std::optional<std::string> key = {});
    // A graphic, bitmap or asset id; null for null and for a missing picture.
    Ref<FlxGraphic> load(const Value& picture, bool unique = false, std::optional<std::string> key = {});
    Ref<FlxGraphic> create(int width, int height, int color, bool unique = false,
                           std::optional<std::string> key = {});
    bool checkCache(const std::string& key) const { return bool(get(key)); }
    List<std::string> keys() const;
    // The cache lets go; sprites that still show the graphic go on showing it.
    void remove(Ref<FlxGraphic> graphic);
    void removeByKey(const std::string& key);
    void clearUnused();
    // All but persistent ones.
    void clearCache();
    std::string uniqueKey(const std::string& start) const;

private:
    std::unordered_map<std::string, Ref<FlxGraphic>> graphics_;
};
