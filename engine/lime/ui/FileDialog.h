// Lets the player choose a file or folder while the game goes on.
#pragma once

#include "flixel/util/FlxSignal.h"
#include "lime/ui/NativeDialog.h"

#include <functional>
#include <optional>

class FileDialog : public Object {
public:
    static const Class& classTable();

    // Opens the dialog, or returns false while another one is open. Either `onSelect` or `onCancel` is
    // dispatched in a later frame. `filter` is a list of extensions such as "png,ogg". `defaultPath` is a
    // folder or a suggested file. If its folder doesn't exist, the dialog starts in the nearest parent folder
    // that does.
    bool browse(FileDialogType type = FileDialogType::OPEN, std::optional<std::string> filter = {},
                std::optional<std::string> defaultPath = {}, std::optional<std::string> title = {});

    FlxTypedSignal<std::string> onSelect{this}; // once for each chosen file
    FlxSignal onCancel{this};
    std::string problem; // why the dialog couldn't be shown; `onCancel` is dispatched then, too

    // For tests: while set, this function answers instead of the player. It returns a path, or "" to cancel.
    static std::function<std::string(const NativeDialog&)> answer;

private:
    void finish(const std::vector<std::string>& paths, const std::string& problem);
};

template<> const Class& enumTable<FileDialogType>();
