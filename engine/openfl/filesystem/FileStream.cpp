#include "openfl/filesystem/FileStream.h"

#include "core/Files.h"
#include "openfl/utils/ByteArray.h"
#include "sys/io/File.h"

#include <cerrno>
#include <cstring>

const Class& FileStream::classTable() {
    static const Class& table = define<FileStream, Object>("openfl.filesystem.FileStream")
                                    .constructor<>()
                                    .method("open", &FileStream::open)
                                    .method("writeBytes", &FileStream::writeBytes, {0, 0})
                                    .method("close", &FileStream::close);
    return table;
}

FileStream::~FileStream() {
    if (file_) std::fclose(file_);
}

void FileStream::open(Ref<File> file, const std::string& mode) {
    close();
    if (mode != "write" && mode != "append") throw Error("Unsupported file mode: \"" + mode + "\"");
    path_ = Files::find(file->nativePath).value_or(file->nativePath);
    file_ = std::fopen(path_.c_str(), mode == "write" ? "wbe" : "abe");
    if (!file_) fail();
}

void FileStream::writeBytes(Ref<ByteArray> bytes, int offset, int length) {
    if (!file_) throw Error("The stream is not open");
    const std::string_view piece = bytes->piece(offset, length);
    if (std::fwrite(piece.data(), 1, piece.size(), file_) != piece.size()) fail();
}

void FileStream::close() {
    // fclose() writes what is still buffered, so it may be the first call to notice that the disk is full.
    if (file_ && std::fclose(std::exchange(file_, nullptr)) != 0) fail();
}

void FileStream::fail() const { throw Error("Could not write " + path_ + ": " + std::strerror(errno)); }
