// Shows a file dialog of the player's desktop through a helper program and waits for the answer. It works
// with plain data, so any thread may call it.
#pragma once

#include <string>
#include <vector>

enum class FileDialogType { OPEN, OPEN_MULTIPLE, OPEN_DIRECTORY, SAVE };

struct NativeDialog {
    FileDialogType type = FileDialogType::OPEN;
    std::vector<std::string> extensions; // without dots; none: all files
    std::string start;                   // folder, with "/" at its end, or file that is suggested
    std::string title;

    // The chosen paths, none when cancelled. Throws when the desktop has no such program.
    std::vector<std::string> show() const;
    // The name as it will be saved: with one of the extensions.
    std::string withExtension(const std::string& path) const;
};
