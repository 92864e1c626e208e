#include "states/editors/content/loadFileList.h"

#include "backend/CoolUtil.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "core/Files.h"
#include "core/Unicode.h"

#include <algorithm>

List<std::string> loadFileList(const std::string& mainFolder, const std::string& optionalList,
                               const List<std::string>& fileTypes) {
    List<std::string> names;
    if (!optionalList.empty()) names = Mods::mergeAllTextsNamed(optionalList);
    for (const std::string& folder : Mods::directoriesWithFile(Paths::getSharedPath(), mainFolder))
        for (const std::string& file : CoolUtil::namesIn(folder)) {
            const auto isOfType = [&](const std::string& type) { return lowerCase(file).ends_with(type); };
            const auto type = std::ranges::find_if(fileTypes, isOfType);
            if (type == fileTypes.end() || file.starts_with("readme.") || Files::isFolder(folder + file))
                continue;
            const std::string name = file.substr(0, file.size() - type->size());
            if (!name.empty() && !names.contains(name)) names.push(name);
        }
    return names;
}
