#pragma once

#include "core/core.h"

// Keybind rows hold a record of two names, `keyboard` and `gamepad`.
enum class OptionType { Bool, Int, Float, Percent, String, Keybind };
template<> const Class& enumTable<OptionType>();
