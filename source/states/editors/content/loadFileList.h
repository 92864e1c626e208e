#pragma once

#include "core/core.h"

// Names for an editor's list, each once: the lines of a text file, such as "data/characterList.txt", then the
// files of a folder, such as "characters/", without their extension. Of both, every copy in the game and its
// mods counts.
List<std::string> loadFileList(const std::string& mainFolder, const std::string& optionalList = "",
                               const List<std::string>& fileTypes = {".json"});
