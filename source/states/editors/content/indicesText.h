#pragma once

#include "core/core.h"

// The frames of an animation as a field shows them, with commas between. Null: all of them, which is empty.
std::string indicesText(const List<int>& indices);
// What such a field says.
List<int> indicesFrom(const std::string& text);
