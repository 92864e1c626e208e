// Writes a file piece by piece, for what is too large to hold. What fails throws with path and reason.
#pragma once

#include "core/core.h"

#include <cstdio>
#include <memory>

class ByteArray;
class File;

class FileStream : public Object {
public:
    static const Class& classTable();

    // Mode "write" creates the file or empties an old one; there is no other.
    void open(const Ref<File>& file, const std::string& mode);
    // 0 means all bytes from `offset` on.
    void writeBytes(const Ref<ByteArray>& bytes, int offset = 0, int length = 0);
    void close();

private:
    [[noreturn]] void fail() const;

    std::string path_;
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> stream_{nullptr, std::fclose};
};
