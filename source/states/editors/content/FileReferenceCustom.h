// A file reference whose dialog can also choose a folder, start at a given path and have a title.
#pragma once

#include "openfl/net/FileReference.h"

class FileReferenceCustom final : public FileReference {
public:
    static const Class& classTable();

    // Returns false if another dialog is open.
    bool browseEx(FileDialogType browseType = FileDialogType::OPEN,
                  std::optional<std::string> defaultPath = {}, std::optional<std::string> title = {},
                  List<Ref<FileFilter>> typeFilter = nullptr);
    void saveFileDialog_onSelect(std::string path) override;

    std::optional<std::string> _trackSavedPath; // the file that was last chosen for saving
};
