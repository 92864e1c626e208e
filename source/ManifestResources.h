// Where the lists of the game's assets lie, and which of them is read at the start.
#pragma once

#include "core/core.h"

struct ManifestResources {
    static const Class& classTable();

    static std::string rootPath; // ends in "/"
    static List<Value> preloadLibraries;
    static List<std::string> preloadLibraryNames;
    // `config` may name another "rootPath".
    static void init(const Record& config = nullptr);
};
