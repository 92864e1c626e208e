// Lets the player choose a file or folder while the game goes on.
#pragma once

#include "flixel/util/FlxSignal.h"
#include "lime/ui/NativeDialog.h"

#include <functional>
#include <optional>

class FileDialog : public Object {
public:
    static const Class& classTable();

    // False while another dialog is open. Else exactly one of the signals comes, in a later frame. The filter
    // is a list of extensions such as "png,ogg". The path is a folder, or a file that is suggested; where
    // folders are missing, the dialog starts in the nearest one above.
    bool browse(FileDialogType type = FileDialogType::OPEN, std::optional<std::string> filter = {},
                std::optional<std::string> defaultPath = {}, std::optional<std::string> title = {});

    FlxTypedSignal<std::string> onSelect{this}; // for each of several files
    FlxSignal onCancel{this};
    std::string problem; // why no dialog could be shown; told by `onCancel` as well

    // While set it answers in place of the player: a path, or "" to cancel.
    static std::function<std::string(const NativeDialog&)> answer;

private:
    void finish(const std::vector<std::string>& paths, const std::string& problem);
};

template<> const Class& enumTable<FileDialogType>();
