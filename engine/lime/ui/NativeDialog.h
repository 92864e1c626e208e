// Shows a file dialog of the player's desktop through a helper program and waits for the answer. It works
// with plain data, so any thread may call it.
#pragma once

#include <string>
#include <vector>

enum class FileDialogType { OPEN, OPEN_MULTIPLE, OPEN_DIRECTORY, SAVE };

struct NativeDialog {
    FileDialogType type = FileDialogType::OPEN;
    std::vector<std::string> extensions; // without dots; empty for all files
    std::string start;                   // a folder with "/" at its end, or a suggested file
    std::string title;

    // Returns the chosen paths, none when cancelled. Throws when no program for dialogs is installed.
    std::vector<std::string> show() const;
    // The path under which a file will be saved: adds the first extension if the path has none of them.
    std::string withExtension(const std::string& path) const;
};
