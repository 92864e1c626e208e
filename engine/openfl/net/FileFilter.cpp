#include "openfl/net/FileFilter.h"

const Class& FileFilter::classTable() {
    static const Class& table = define<FileFilter, Object>("openfl.net.FileFilter")
                                    .constructor<std::string, std::string>()
                                    .field("description", &FileFilter::description)
                                    .field("extension", &FileFilter::extension);
    return table;
}

void FileFilter::init(std::string text, std::string extensions) {
    description = std::move(text);
    extension = std::move(extensions);
}
