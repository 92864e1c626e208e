#pragma once

#include "core/core.h"

// Names for an editor's menu, without duplicates: the lines of a text file, such as "data/characterList.txt",
// then the files in a folder, such as "characters/", without extensions. Both are read from the game and all
// mods.
List<std::string> loadFileList(const std::string& mainFolder, const std::string& optionalList = "",
                               const List<std::string>& fileTypes = {".json"});
