#include "openfl/net/FileReference.h"

#include "core/Files.h"
#include "core/Log.h"
#include "lime/ui/FileDialog.h"
#include "openfl/events/IOErrorEvent.h"
#include "openfl/net/FileFilter.h"
#include "openfl/utils/ByteArray.h"

#include <filesystem>

const Class& FileReference::classTable() {
    static const Class& table =
        define<FileReference, EventDispatcher>("openfl.net.FileReference")
            .constructor<>()
            .field("name", &FileReference::name)
            .field("size", &FileReference::size)
            .field("data", &FileReference::data)
            .field("__path", &FileReference::__path)
            .field("__data", &FileReference::__data)
            .method("browse", &FileReference::browse, {nullptr})
            .method("save", &FileReference::save, {nullptr})
            .method("openFileDialog_onSelect", &FileReference::openFileDialog_onSelect)
            .method("openFileDialog_onCancel", &FileReference::openFileDialog_onCancel)
            .method("saveFileDialog_onSelect", &FileReference::saveFileDialog_onSelect)
            .method("saveFileDialog_onCancel", &FileReference::saveFileDialog_onCancel);
    return table;
}

bool FileReference::browse(List<Ref<FileFilter>> filters) { return open(FileDialogType::OPEN, filters); }

bool FileReference::open(FileDialogType type, const List<Ref<FileFilter>>& filters,
                         const std::optional<std::string>& defaultPath,
                         const std::optional<std::string>& title) {
    std::string extensions;
    if (filters)
        for (const Ref<FileFilter>& filter : filters) extensions += filter->extension + ";";
    const auto dialog = make<FileDialog>();
    const Ref<FileReference> self = this;
    dialog->onSelect.add([self](const std::string& path) { self->openFileDialog_onSelect(path); });
    dialog->onCancel.add([self, state = dialog.get()] {
        state->problem.empty() ? self->openFileDialog_onCancel() : self->fail(state->problem);
    });
    return dialog->browse(type, extensions, defaultPath, title);
}

bool FileReference::save(Value content, std::optional<std::string> defaultFileName) {
    const auto dialog = make<FileDialog>();
    const Ref<FileReference> self = this;
    dialog->onSelect.add([self](const std::string& path) { self->saveFileDialog_onSelect(path); });
    dialog->onCancel.add([self, state = dialog.get()] {
        state->problem.empty() ? self->saveFileDialog_onCancel() : self->fail(state->problem);
    });
    const std::string suggested = defaultFileName.value_or("");
    const std::string extension = std::filesystem::path(suggested).extension();
    if (!dialog->browse(FileDialogType::SAVE, extension, suggested)) return false;
    const auto bytes = content.to<Ref<ByteArray>>();
    __data = bytes ? bytes->bytes : content.to<std::string>();
    data = std::move(content);
    return true;
}

void FileReference::openFileDialog_onSelect(std::string path) {
    __path = path;
    setFile(path);
    dispatchEvent(make<Event>("select"));
}

void FileReference::openFileDialog_onCancel() { dispatchEvent(make<Event>("cancel")); }

void FileReference::saveFileDialog_onSelect(std::string path) {
    try {
        Files::saveExactly(path, __data);
    } catch (const Error& error) {
        traceWarning(error.message());
        return fail(error.message());
    }
    __data.clear();
    setFile(path);
    dispatchEvent(make<Event>("select"));
    dispatchEvent(make<Event>("complete"));
}

void FileReference::saveFileDialog_onCancel() { dispatchEvent(make<Event>("cancel")); }

void FileReference::setFile(const std::string& path) {
    name = std::filesystem::path(path).filename();
    std::error_code missing;
    const auto bytes = std::filesystem::file_size(path, missing);
    size = missing ? 0 : double(bytes);
}

void FileReference::fail(const std::string& reason) { dispatchEvent(make<IOErrorEvent>("ioError", reason)); }
