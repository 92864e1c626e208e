// The text of a save slot: JSON that keeps all kinds of values apart.
#pragma once

#include "core/Map.h"

// Objects, classes and functions become null, and so does what holds itself or is nested too deeply.
std::string saveText(const Record& data);
Record parseSaveText(std::string_view text);
