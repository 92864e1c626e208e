#include "openfl/filesystem/FileStream.h"

#include "core/Files.h"
#include "openfl/utils/ByteArray.h"
#include "sys/io/File.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

const Class& FileStream::classTable() {
    static const Class& table = define<FileStream, Object>("openfl.filesystem.FileStream")
                                    .constructor<>()
                                    .method("open", &FileStream::open)
                                    .method("writeBytes", &FileStream::writeBytes)
                                    .method("close", &FileStream::close);
    return table;
}

void FileStream::fail() const { throw Error("Could not write " + path_ + ": " + std::strerror(errno)); }

void FileStream::open(const Ref<File>& file, const std::string& mode) {
    if (mode != "write") throw Error("Unknown file mode: " + mode);
    path_ = Files::find(file->nativePath).value_or(file->nativePath);
    stream_.reset(std::fopen(path_.c_str(), "wb"));
    if (!stream_) fail();
}

void FileStream::writeBytes(const Ref<ByteArray>& bytes, int offset, int length) {
    if (!stream_) throw Error("This file is not open");
    const std::size_t start = std::clamp<std::size_t>(std::max(offset, 0), 0, bytes->bytes.size());
    const std::string_view part =
        std::string_view(bytes->bytes)
            .substr(start, length > 0 ? std::size_t(length) : std::string_view::npos);
    if (std::fwrite(part.data(), 1, part.size(), stream_.get()) != part.size()) fail();
}

void FileStream::close() {
    if (stream_ && std::fclose(stream_.release()) != 0) fail();
}
