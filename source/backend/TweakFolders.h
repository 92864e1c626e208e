// The mod folders: every folder below "tweaks/", in the order of names.
#pragma once

#include "core/core.h"

struct TweakFolders {
    // MainMenuState.tweaksList and checkForTweaks, which lists them anew.
    static List<std::string> list;
    static void check();

    // The path of the first copy of a file or folder: in a mod folder, else right below "tweaks/".
    static std::optional<std::string> find(const std::string& key);
    // The paths of all copies in mod folders.
    static std::vector<std::string> findAll(const std::string& key);
};
