// Bytes with a place to read and write at.
#pragma once

#include "core/core.h"

class ByteArray : public Object {
public:
    static const Class& classTable();

    int length() const { return int(bytes.size()); }
    // Longer ones are filled with zeros.
    int set_length(int length);

    // The next `count` bytes as text. Throws when there are fewer.
    std::string readUTFBytes(int count);
    void writeUTFBytes(const std::string& text) { write(text); }
    // Writes a piece of another array.
    void writeBytes(Ref<ByteArray> source, int offset = 0, int length = 0);
    void write(std::string_view data);
    // `length` bytes from `offset` on; 0 means all that follow. Throws when there are fewer.
    std::string_view piece(int offset, int length) const;
    void clear();

    // A byte by its index, 0 outside.
    int get(int index) const;
    void set(int index, int value);

    std::string bytes;
    int position = 0;
};
