/*
 * Tries "new.json", "new2.json", "new3.json" and so on until Paths finds no such file, then
 * returns that name's place in the current mod.
 */
#include "states/editors/content/newFile.h"

#include "backend/Mods.h"
#include "backend/Paths.h"

std::string newFile(const std::string& folder) {
    std::string file = folder + "/new.json";
    for (int i = 2; Paths::fileExists(file); ++i) file = folder + "/new" + std::to_string(i) + ".json";
    return Mods::inCurrent(file);
}
