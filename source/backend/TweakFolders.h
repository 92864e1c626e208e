// The mod folders: the folders in "tweaks/", sorted by name.
#pragma once

#include "core/core.h"

struct TweakFolders {
    // check() updates `list`. Scripts see them as MainMenuState.checkForTweaks() and tweaksList.
    static List<std::string> list;
    static void check();

    // The path of the first copy of a file or folder: in a mod folder, or else directly in "tweaks/".
    static std::optional<std::string> find(const std::string& key);
    // The paths of all copies in mod folders.
    static std::vector<std::string> findAll(const std::string& key);
};
