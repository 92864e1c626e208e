// The files in `assets/` that the game was shipped with. Files that were added later aren't listed here.
#pragma once

#include "core/core.h"

class BitmapData;

class AssetCache final : public Object {
public:
    static const Class& classTable();
    // Removes the pictures whose ids start with `prefix` from the cache. Objects that show these pictures
    // keep them.
    void clear(const std::string& prefix = "");

    std::unordered_map<std::string, Ref<BitmapData>> bitmaps;
};

struct Assets {
    static const Class& classTable();

    // The types are "IMAGE", "SOUND", "FONT" and, for all other files, "TEXT". No type means any.
    static bool exists(const std::string& id, const std::optional<std::string>& type = {});
    static List<std::string> list(const std::optional<std::string>& type = {});
    static std::string getText(const std::string& id);
    // Null when there is no such picture.
    static Ref<BitmapData> getBitmapData(const std::string& id);

    static Ref<AssetCache> cache;
    // Reads the list again, from the folder that contains `manifest/default.json`. Called automatically when
    // the list is first needed.
    static void load(const std::string& folder = "");
};
