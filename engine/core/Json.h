// Parses JSON. Objects become records with their keys in the order of the file.
#pragma once

#include "core/Value.h"

// Strict JSON, as the standard defines it. Error messages contain the line and column.
Value parseJson(std::string_view text);
// For files written by hand: also accepts comments, single quotes, texts without quotes, and extra or missing
// commas. A text without quotes ends at the next , ] } or line break, or at a comment.
Value parseTolerantJson(std::string_view text);
