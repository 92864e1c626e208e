// The ticks before a song.
#pragma once

#include "core/core.h"

enum class Countdown { Three, Two, One, Go, Start };
template<> const Class& enumTable<Countdown>();
