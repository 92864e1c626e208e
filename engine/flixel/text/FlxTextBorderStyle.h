// The border of a FlxText. OutlineFast draws fewer copies of the text than Outline, so a wide outline has
// gaps.
#pragma once

#include "core/core.h"

enum class FlxTextBorderStyle { None, Shadow, Outline, OutlineFast };
template<> const Class& enumTable<FlxTextBorderStyle>();
