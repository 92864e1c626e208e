// Loads libvlc, the library for films, before it's needed, so that the first film starts without delay.
#pragma once

#include "core/core.h"

struct Handle {
    static const Class& classTable();
    // `options` are for the whole library. Calling this more than once is harmless.
    static void init(const List<std::string>& options = nullptr);
};
