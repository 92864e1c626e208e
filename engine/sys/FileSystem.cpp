#include "sys/FileSystem.h"

#include "core/Files.h"
#include "core/core.h"

const Class& FileSystem::classTable() {
    using Path = const std::string&;
    static const Class& table =
        define<FileSystem>("sys.FileSystem")
            .staticMethod(
                "exists", +[](Path path) { return Files::exists(path); })
            .staticMethod(
                "isDirectory", +[](Path path) { return Files::isFolder(path); })
            .staticMethod(
                "readDirectory", +[](Path path) { return List<std::string>(Files::list(path)); })
            .staticMethod(
                "createDirectory", +[](Path path) { Files::createFolder(path); })
            .staticMethod(
                "deleteFile", +[](Path path) { Files::remove(path); })
            .staticMethod(
                "rename", +[](Path from, Path to) { Files::rename(from, to); });
    return table;
}
