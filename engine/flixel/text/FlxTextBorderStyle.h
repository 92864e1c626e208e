#pragma once

#include "core/core.h"

enum class FlxTextBorderStyle { None, Shadow, Outline, OutlineFast };
template<> const Class& enumTable<FlxTextBorderStyle>();
