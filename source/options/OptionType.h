#pragma once

#include "core/core.h"

// The value of a Keybind setting is a record: `keyboard` names a key, and `gamepad` names a button.
enum class OptionType { Bool, Int, Float, Percent, String, Keybind };
template<> const Class& enumTable<OptionType>();
