// JSON texts to values. Objects become records, their keys in the order of the file.
#pragma once

#include "core/Value.h"

// As the standard says. An error names line and column.
Value parseJson(std::string_view text);
// Written by hand: also comments, single quotes, none at all, and commas too many or missing. A value without
// quotes runs to the next , ] } or line break.
Value parseTolerantJson(std::string_view text);
