// Reads JSON files that hold one record.
#pragma once

#include "core/Json.h"
#include "core/core.h"

using JsonParser = Value (*)(std::string_view text);

// Returns null if the file is missing, unreadable or invalid. Logs unreadable and invalid files, once for
// each error.
Record readRecord(const std::string& path, JsonParser parse = parseJson);
// Like readRecord(), but throws an error that names the file instead of returning null.
Record requireRecord(const std::string& path, JsonParser parse = parseJson);
