// Loads the list of the game's assets, "manifest/default.json", at startup. The static members only tell
// scripts what was loaded.
#pragma once

#include "core/core.h"

struct ManifestResources {
    static const Class& classTable();

    static std::string rootPath; // ends in "/"
    static List<Value> preloadLibraries;
    static List<std::string> preloadLibraryNames;
    // `config` may contain "rootPath", the folder in which the folder "manifest" is. The default is "./".
    static void init(const Record& config = nullptr);
};
