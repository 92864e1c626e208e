#include "backend/KeptRecord.h"

#include "haxe/format/JsonPrinter.h"

KeptRecord::KeptRecord(const Record& file, const Record& read) : file_(file) {
    read.forEach([this](const std::string& name, const Value& value) { read_[name] = jsonText(value); });
}

Record KeptRecord::with(const Record& now) const {
    Record result;
    now.forEach([&](const std::string& name, const Value& value) {
        const auto read = read_.find(name);
        if (read == read_.end() || read->second != jsonText(value))
            result.set(name, value);
        else if (file_.has(name))
            result.set(name, file_[name]);
    });
    file_.forEach([&](const std::string& name, const Value& value) {
        if (!now.has(name)) result.set(name, value);
    });
    return result;
}
