// The mod folders: every folder below "tweaks/", in the order of names.
#pragma once

#include "core/core.h"

struct TweakFolders {
    // MainMenuState.tweaksList and checkForTweaks, which lists them anew.
    static List<std::string> list;
    static void check();

    // The first one that has this file or folder.
    static std::optional<std::string> find(const std::string& key);
    static std::vector<std::string> findAll(const std::string& key);
    // Whether it lies below "tweaks/" itself.
    static bool has(const std::string& path);
};
