#include "backend/Metadata.h"

#include "backend/Paths.h"
#include "core/Files.h"
#include "core/Json.h"

const Class& Metadata::classTable() {
    static const Class& table = define<Metadata>("backend.Metadata").staticMethod("get", &get);
    return table;
}

Record Metadata::get(const std::string& song) {
    const std::string key = "data/" + Paths::formatToSongPath(song) + "/metadata.json";
    std::string path = Paths::modFolders(key);
    if (!Files::exists(path)) path = Paths::getPath(key);
    try {
        // Files written by hand may go on after the last brace.
        std::string text = Files::readText(path);
        text.erase(text.rfind('}') + 1);
        return parseJson(text).to<Record>();
    } catch (const std::exception&) {
        return nullptr;
    }
}
