#include "states/editors/content/FileReferenceCustom.h"

#include "lime/ui/FileDialog.h"
#include "openfl/net/FileFilter.h"

const Class& FileReferenceCustom::classTable() {
    using Me = FileReferenceCustom;
    static const Class& table = define<Me, FileReference>("states.editors.content.FileReferenceCustom")
                                    .constructor<>()
                                    .field("_trackSavedPath", &Me::_trackSavedPath)
                                    .method("browseEx", &Me::browseEx, {nullptr, nullptr, nullptr, nullptr});
    return table;
}

bool FileReferenceCustom::browseEx(FileDialogType browseType, std::optional<std::string> defaultPath,
                                   std::optional<std::string> title, List<Ref<FileFilter>> typeFilter) {
    __data.clear();
    __path.clear();
    return open(browseType, typeFilter, defaultPath, title);
}

void FileReferenceCustom::saveFileDialog_onSelect(std::string path) {
    _trackSavedPath = path;
    FileReference::saveFileDialog_onSelect(path);
}
