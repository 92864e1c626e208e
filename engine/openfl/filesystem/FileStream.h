// Writes a file piece by piece. Every function throws when it fails.
#pragma once

#include "core/core.h"

#include <cstdio>

class ByteArray;
class File;

class FileStream : public Object {
public:
    static const Class& classTable();
    ~FileStream() override;

    // "write" empties the file first, "append" continues at its end.
    void open(Ref<File> file, const std::string& mode);
    // Writes `length` bytes, starting at `offset`. Length 0 means all bytes from there on.
    void writeBytes(Ref<ByteArray> bytes, int offset = 0, int length = 0);
    void close();

private:
    [[noreturn]] void fail() const;
    std::FILE* file_ = nullptr;
    std::string path_;
};
