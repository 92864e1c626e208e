// A file that the player chooses, to open it or to save something. The outcome comes as one of the events
// "select", "cancel" and "ioError".
#pragma once

#include "lime/ui/NativeDialog.h"
#include "openfl/events/EventDispatcher.h"

#include <optional>

class FileFilter;

class FileReference : public EventDispatcher {
public:
    static const Class& classTable();

    // Both answer false while another dialog is open.
    bool browse(List<Ref<FileFilter>> filters = nullptr);
    // Text or bytes. "complete" follows "select" once they are written.
    bool save(Value data, std::optional<std::string> defaultFileName = {});

    std::string name; // without its folder
    double size = 0;
    Value data; // what was given to save()

    // For classes derived from this one.
    virtual void openFileDialog_onSelect(std::string path);
    virtual void openFileDialog_onCancel();
    virtual void saveFileDialog_onSelect(std::string path);
    virtual void saveFileDialog_onCancel();
    std::string __path; // chosen last for opening
    std::string __data; // waits to be saved

protected:
    // Shows any dialog for opening.
    bool open(FileDialogType type, const List<Ref<FileFilter>>& filters,
              const std::optional<std::string>& defaultPath = {},
              const std::optional<std::string>& title = {});

private:
    void setFile(const std::string& path);
    void fail(const std::string& reason);
};
