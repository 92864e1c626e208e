#pragma once

#include "core/core.h"

// The frames of an animation as text for a field, with commas between them. Null stands for all frames and
// gives an empty text.
std::string indicesText(const List<int>& indices);
// Reads such a text. Returns an empty list if the text stands for all frames.
List<int> indicesFrom(const std::string& text);
