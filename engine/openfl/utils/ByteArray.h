// Bytes in memory. `position` is where the next read or write starts.
#pragma once

#include "core/core.h"

class ByteArray : public Object {
public:
    static const Class& classTable();

    int length() const { return int(bytes.size()); }
    // If the new length is greater, the new bytes are zeros.
    int set_length(int length);

    // Returns the next `count` bytes as text. Throws when there are fewer.
    std::string readUTFBytes(int count);
    void writeUTFBytes(const std::string& text) { write(text); }
    // Writes `length` bytes of another array, starting at its `offset`. Length 0 means all bytes from there
    // on.
    void writeBytes(Ref<ByteArray> source, int offset = 0, int length = 0);
    void write(std::string_view data);
    // Returns `length` bytes, starting at `offset`. Length 0 means all bytes from there on. Throws when there
    // are fewer.
    std::string_view piece(int offset, int length) const;
    void clear();

    // The byte at this index, or 0 outside the array.
    int get(int index) const;
    void set(int index, int value);

    std::string bytes;
    int position = 0;
};
