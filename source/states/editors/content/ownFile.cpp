/*
 * Looks for the key in the current mod first and falls back to the usual search of Paths.
 */
#include "states/editors/content/ownFile.h"

#include "backend/Mods.h"
#include "backend/Paths.h"
#include "core/Files.h"

std::string ownFile(const std::string& key) {
    const std::string own = Mods::inCurrent(key);
    return Files::exists(own) ? own : Paths::getPath(key);
}
