// Converts the data of a save slot to text and back. The text is JSON with additions, so that values such as
// maps keep their type.
#pragma once

#include "core/Map.h"

// Objects, classes and functions become null. So do references from a value to itself,
// and values that are nested too deeply.
std::string saveText(const Record& data);
Record parseSaveText(std::string_view text);
