#pragma once

#include "core/core.h"

// The frames of an animation as text for a field, with commas between them. Null stands for all frames and
// gives an empty text.
std::string indicesText(const List<int>& indices);
// Reads the text of such a field.
List<int> indicesFrom(const std::string& text);
