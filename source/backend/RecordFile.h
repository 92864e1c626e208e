// Files that hold one record as JSON.
#pragma once

#include "core/Json.h"
#include "core/core.h"

using JsonParser = Value (*)(std::string_view text);

// Null when there is no such file, and when it can't be read: then the log says why, once.
Record readRecord(const std::string& path, JsonParser parse = parseJson);
// For whoever can't go on without it, such as an editor. The error names the file.
Record requireRecord(const std::string& path, JsonParser parse = parseJson);
