// Loads libvlc, the library for films, before it's needed, so that the first film starts without delay.
#pragma once

#include "core/core.h"

struct Handle {
    static const Class& classTable();
    // `options` are ignored: the game starts loading the library before any script runs.
    static void init(const List<std::string>& options = nullptr);
};
