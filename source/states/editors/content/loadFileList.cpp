/*
 * Collects the names for a menu from an optional text file and from a folder of the game and its
 * mods. The lines of the text file go in first and keep their order, and a file is added only if
 * its name isn't known yet. The result is therefore not sorted.
 */
#include "states/editors/content/loadFileList.h"

#include "backend/CoolUtil.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "core/Unicode.h"

#include <algorithm>
#include <filesystem>
#include <unordered_set>

List<std::string> loadFileList(const std::string& mainFolder, const std::string& optionalList,
                               const List<std::string>& fileTypes) {
    List<std::string> names;
    if (!optionalList.empty()) names = Mods::mergeAllTextsNamed(optionalList);
    std::unordered_set<std::string> known(names.begin(), names.end());
    for (const std::string& folder : Mods::directoriesWithFile(Paths::getSharedPath(), mainFolder))
        for (const std::string& file : CoolUtil::namesIn(folder)) {
            // Only the file's name is put in lower case, so the types must be given in lower case.
            // "Bf.JSON" matches ".json" and gives the name "Bf".
            const auto isOfType = [&](const std::string& type) { return lowerCase(file).ends_with(type); };
            const auto type = std::ranges::find_if(fileTypes, isOfType);
            // Of several matching types, the first in the list decides how much is cut off the
            // name.
            if (type == fileTypes.end() || file.starts_with("readme.")) continue;
            // Files::isFolder() would also look for other letter cases, which takes too long for thousands of
            // files.
            if (std::error_code ignored; std::filesystem::is_directory(folder + file, ignored)) continue;
            const std::string name = file.substr(0, file.size() - type->size());
            // A file called just ".json" would give an empty name and is left out. insert()
            // reports whether the name is new, so the same file in two mods appears once.
            if (!name.empty() && known.insert(name).second) names.push(name);
        }
    return names;
}
