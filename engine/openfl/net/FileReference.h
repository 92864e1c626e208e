// Lets the player choose a file to open or to save to. The outcome is dispatched as "select", "cancel" or
// "ioError".
#pragma once

#include "lime/ui/NativeDialog.h"
#include "openfl/events/EventDispatcher.h"

#include <optional>

class FileFilter;

class FileReference : public EventDispatcher {
public:
    static const Class& classTable();

    // browse() and save() return false while another dialog is open.
    bool browse(List<Ref<FileFilter>> filters = nullptr);
    // `data` is text or a ByteArray. Once the file is written, "complete" follows the event "select".
    bool save(Value data, std::optional<std::string> defaultFileName = {});

    std::string name; // without its folder
    double size = 0;
    Value data; // what was given to save()

    // Called with the outcome of a dialog. Derived classes may override them.
    virtual void openFileDialog_onSelect(std::string path);
    virtual void openFileDialog_onCancel();
    virtual void saveFileDialog_onSelect(std::string path);
    virtual void saveFileDialog_onCancel();
    std::string __path; // the file that was last chosen for opening
    std::string __data; // what save() will write once a file is chosen

protected:
    // Shows a dialog for choosing files or folders that exist.
    bool open(FileDialogType type, const List<Ref<FileFilter>>& filters,
              const std::optional<std::string>& defaultPath = {},
              const std::optional<std::string>& title = {});

private:
    void setFile(const std::string& path);
    void fail(const std::string& reason);
};
