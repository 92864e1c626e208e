#include "backend/RecordFile.h"

#include "core/Files.h"
#include "core/Log.h"

Record readRecord(const std::string& path, JsonParser parse) {
    if (!Files::exists(path) || Files::isFolder(path)) return nullptr;
    try {
        return requireRecord(path, parse);
    } catch (const std::exception& error) {
        traceOnce(error.what());
        return nullptr;
    }
}

Record requireRecord(const std::string& path, JsonParser parse) {
    const std::string text = Files::readText(path);
    try {
        const auto record = parse(text).to<Record>();
        if (!record) throw Error("it is not a JSON object");
        return record;
    } catch (const std::exception& error) {
        throw Error(path + ": " + error.what());
    }
}
