#include "backend/Metadata.h"

#include "backend/Paths.h"
#include "backend/RecordFile.h"
#include "core/Files.h"

const Class& Metadata::classTable() {
    static const Class& table = define<Metadata>("backend.Metadata").staticMethod("get", &get);
    return table;
}

Record Metadata::get(const std::string& song) {
    const std::string key = "data/" + Paths::formatToSongPath(song) + "/metadata.json";
    std::string path = Paths::modFolders(key);
    if (!Files::exists(path)) path = Paths::getPath(key);
    // Ignore everything after the last brace, because hand-written files may have other text there.
    return readRecord(
        path, +[](std::string_view text) { return parseJson(text.substr(0, text.rfind('}') + 1)); });
}
