/*
 * Finds the shipped files by their ids and reads them. The manifest fills one shared library,
 * either through an explicit load() or at the first lookup, and the lookups reach it through
 * loaded(). Pictures are additionally kept in a cache, so that asking twice for an id gives the
 * same object.
 */
#include "openfl/utils/Assets.h"

#include "core/Files.h"
#include "core/Json.h"
#include "core/Log.h"
#include "openfl/display/BitmapData.h"

namespace {
// `ids` keeps the order of the manifest for list(), while `typeOf` answers lookups by id. Both
// hold the same ids.
struct Library {
    std::string folder;
    std::vector<std::string> ids;
    std::unordered_map<std::string, std::string> typeOf;
    bool isLoaded = false;
};

Library library;

Library& loaded() {
    if (!library.isLoaded) Assets::load();
    return library;
}

// "MUSIC" is accepted as another name for "SOUND", but only in the question: the manifest's own
// type is compared as it is.
bool isOfType(const std::string& type, const std::optional<std::string>& wanted) {
    return !wanted || type == (*wanted == "MUSIC" ? "SOUND" : *wanted);
}
}

Ref<AssetCache> Assets::cache = make<AssetCache>();

const Class& AssetCache::classTable() {
    static const Class& table =
        define<AssetCache, Object>("openfl.utils.AssetCache").method("clear", &AssetCache::clear);
    return table;
}

void AssetCache::clear(const std::string& prefix) {
    std::erase_if(bitmaps, [&](const auto& entry) { return entry.first.starts_with(prefix); });
}

const Class& Assets::classTable() {
    static const Class& table = define<Assets>("openfl.utils.Assets")
                                    .statics("cache", &cache)
                                    .staticMethod("exists", &exists)
                                    .staticMethod("list", &list)
                                    .staticMethod("getText", &getText)
                                    .staticMethod("getBitmapData", &getBitmapData);
    return table;
}

void Assets::load(const std::string& folder) {
    // Marked as loaded before the manifest is read. If reading fails, later lookups find what was
    // read so far instead of trying again each time. The folder is put directly before the ids, so
    // it needs its final slash.
    library = {folder, {}, {}, true};
    // The same id may mean another picture in the new folder.
    cache->clear();
    try {
        const auto entries = parseJson(Files::readText(folder + "manifest/default.json")).to<List<Value>>();
        if (!entries) throw Error("manifest/default.json: it is not a JSON list");
        for (const Value& entry : entries) {
            const std::string id = entry.get("id").toText();
            // If an id occurs twice, its first entry counts, and list() names it once.
            if (library.typeOf.emplace(id, entry.get("type").toText()).second) library.ids.push_back(id);
        }
    } catch (const Error& error) {
        traceError(error.message());
    }
}

bool Assets::exists(const std::string& id, const std::optional<std::string>& type) {
    const auto known = loaded().typeOf.find(id);
    return known != loaded().typeOf.end() && isOfType(known->second, type);
}

List<std::string> Assets::list(const std::optional<std::string>& type) {
    List<std::string> ids;
    for (const std::string& id : loaded().ids)
        if (isOfType(loaded().typeOf[id], type)) ids.push(id);
    return ids;
}

std::string Assets::getText(const std::string& id) {
    if (!exists(id, "TEXT")) throw Error("There is no TEXT asset with an ID of \"" + id + "\"");
    return Files::readText(loaded().folder + id);
}

Ref<BitmapData> Assets::getBitmapData(const std::string& id) {
    if (!exists(id, "IMAGE")) return nullptr;
    // This adds a null entry for a new id. If loading gives no picture, the entry stays null and
    // the next call tries again.
    Ref<BitmapData>& kept = cache->bitmaps[id];
    if (!kept) kept = BitmapData::fromFile(loaded().folder + id);
    return kept;
}
