// Reads JSON files that hold one record.
#pragma once

#include "core/Json.h"
#include "core/core.h"

using JsonParser = Value (*)(std::string_view text);

// Null if the file is missing or can't be read. A read error is logged, but only once.
Record readRecord(const std::string& path, JsonParser parse = parseJson);
// The same for code that needs the record: throws instead. The error names the file.
Record requireRecord(const std::string& path, JsonParser parse = parseJson);
