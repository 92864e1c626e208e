// The list of files that the game was shipped with. What is copied in later is on the disk, but not in here.
#pragma once

#include "core/core.h"

class BitmapData;

class AssetCache final : public Object {
public:
    static const Class& classTable();
    // Lets go of pictures whose id begins so; who shows one keeps it.
    void clear(const std::string& prefix = "");

    std::unordered_map<std::string, Ref<BitmapData>> bitmaps;
};

struct Assets {
    static const Class& classTable();

    // Types are "IMAGE", "SOUND", "FONT" and "TEXT", all the rest; without one, any.
    static bool exists(const std::string& id, const std::optional<std::string>& type = {});
    static List<std::string> list(const std::optional<std::string>& type = {});
    static std::string getText(const std::string& id);
    // Null when there is no such picture.
    static Ref<BitmapData> getBitmapData(const std::string& id);

    static Ref<AssetCache> cache;
    // Reads the list anew, from a folder that has `manifest/default.json`. Happens by itself at the first
    // question.
    static void load(const std::string& folder = "");
};
