#pragma once

#include "core/core.h"

enum class BlendMode {
    Add,
    Alpha,
    Darken,
    Difference,
    Erase,
    HardLight,
    Invert,
    Layer,
    Lighten,
    Multiply,
    Normal,
    Overlay,
    Screen,
    Shader,
    Subtract
};
template<> const Class& enumTable<BlendMode>();
