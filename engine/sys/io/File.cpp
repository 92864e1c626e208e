#include "sys/io/File.h"

#include "core/Files.h"
#include "openfl/utils/ByteArray.h"
#include "std/Sys.h"

const Class& File::classTable() {
    using Path = const std::string&;
    static const Class& table =
        define<File, Object>("sys.io.File")
            .constructor<std::string>()
            .field("nativePath", &File::nativePath)
            .staticProperty("applicationDirectory", &File::applicationDirectory)
            .staticMethod(
                "getContent", +[](Path path) { return Files::readText(path); })
            .staticMethod(
                "saveContent", +[](Path path, Path content) { Files::write(path, content); })
            .staticMethod(
                "getBytes",
                +[](Path path) {
                    const auto array = make<ByteArray>();
                    array->bytes = Files::read(path);
                    return array;
                })
            .staticMethod(
                "saveBytes",
                +[](Path path, const Ref<ByteArray>& array) { Files::write(path, array->bytes); })
            .staticMethod(
                "copy", +[](Path from, Path to) { Files::copy(from, to); });
    return table;
}

Ref<File> File::applicationDirectory() { return make<File>(Sys::getCwd()); }
