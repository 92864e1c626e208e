#pragma once

#include "core/core.h"

// Returns the names for an editor's menu, without duplicates. First come the lines of a text file, such as
// "data/characterList.txt". Then come the files in a folder, such as "characters/", without their extensions.
// Both are read from the game and all mods.
List<std::string> loadFileList(const std::string& mainFolder, const std::string& optionalList = "",
                               const List<std::string>& fileTypes = {".json"});
