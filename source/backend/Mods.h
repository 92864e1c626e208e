// The mods: their order and which are enabled ("modsList.txt"), their settings ("pack.json"), and the current
// mod.
#pragma once

#include "core/core.h"

class Mods {
public:
    static const Class& classTable();

    static std::string currentModDirectory;
    static std::string inCurrent(const std::string& key); // the path for a new file in the current mod
    static List<std::string> ignoreModFolders;            // lower-case names that are never mods
    static List<std::string> globalMods;
    static bool updatedOnState; // whether updateModList() has run on this screen

    struct Folders {
        List<std::string> enabled, disabled, all;
    };

    // The folders in "tweaks/", whether enabled or not.
    static List<std::string> getGlobalMods();
    // Puts the enabled mods whose "pack.json" sets "runsGlobally" into `globalMods`.
    static List<std::string> pushGlobalMods();
    // Like getGlobalMods(), but without `ignoreModFolders`.
    static List<std::string> getModDirectories();
    // The lines of a text file in the game and in all mods. The game's own lines come first.
    static List<std::string> mergeAllTextsNamed(const std::string& path,
                                                const std::optional<std::string>& defaultDirectory = {},
                                                bool allowDuplicates = false);
    // Returns the paths of all copies of a file or folder: in the game's folder `path`, in the current
    // level's folder and, if `mods` is true, in the mods.
    static List<std::string> directoriesWithFile(const std::string& path, const std::string& fileToFind,
                                                 bool mods = true);
    // The "pack.json" of a mod, by default of the current one. Null if it has none.
    static Record getPack(const std::optional<std::string>& folder = {});
    // The mod's title in its "info.json", or else the name of its folder.
    static std::string titleOf(const std::string& folder);
    static Folders parseList();
    static void updateModList();
    static void loadTopMod();
};
