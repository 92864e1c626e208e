// The text of a save slot: JSON that keeps all kinds of values apart.
#pragma once

#include "core/Map.h"

// Objects, classes and functions become null. Throws for values that hold themselves.
std::string saveText(const Record& data);
Record parseSaveText(std::string_view text);
