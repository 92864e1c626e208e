// The mods: their order and marks in "modsList.txt", their "pack.json", and which one is in front now.
#pragma once

#include "core/core.h"

class Mods {
public:
    static const Class& classTable();

    static std::string currentModDirectory;
    static std::string inCurrent(const std::string& key); // the path at which it gets a new file
    static List<std::string> ignoreModFolders;            // lower-case names that are never mods
    static List<std::string> globalMods;
    static bool updatedOnState; // the list is up to date since the present screen began

    struct Folders {
        List<std::string> enabled, disabled, all;
    };

    // Every folder below "tweaks/", enabled or not.
    static List<std::string> getGlobalMods();
    // Collects the enabled mods that run everywhere.
    static List<std::string> pushGlobalMods();
    static List<std::string> getModDirectories();
    // The lines of every copy of a text file, base copy first.
    static List<std::string> mergeAllTextsNamed(const std::string& path,
                                                const std::optional<std::string>& defaultDirectory = {},
                                                bool allowDuplicates = false);
    static List<std::string> directoriesWithFile(const std::string& path, const std::string& fileToFind,
                                                 bool mods = true);
    // Of the present mod, if none is named; a null record when it has none.
    static Record getPack(const std::optional<std::string>& folder = {});
    // As the mod calls itself in its "info.json", else its folder's name.
    static std::string titleOf(const std::string& folder);
    static Folders parseList();
    static void updateModList();
    static void loadTopMod();
};
