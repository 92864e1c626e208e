/*
 * Keeps the bytes in a string and lets scripts read, write and index them. Reading and writing
 * start at `position` and move it forward, while get() and set() take an index of their own.
 * Writing past the end makes the array longer, but reading past it throws.
 */
#include "openfl/utils/ByteArray.h"

namespace {
// Small enough that a length, and an index plus one, fit in an int.
constexpr int largest = 1 << 30;
}

const Class& ByteArray::classTable() {
    static const Class& table = define<ByteArray, Object>("openfl.utils.ByteArray")
                                    .constructor<>()
                                    .property("length", &ByteArray::length, &ByteArray::set_length)
                                    .field("position", &ByteArray::position)
                                    .method("readUTFBytes", &ByteArray::readUTFBytes)
                                    .method("writeUTFBytes", &ByteArray::writeUTFBytes)
                                    .method("writeBytes", &ByteArray::writeBytes, {0, 0})
                                    .method("clear", &ByteArray::clear)
                                    .method("__get", &ByteArray::get)
                                    .method("__set", &ByteArray::set);
    return table;
}

int ByteArray::set_length(int length) {
    // A negative length becomes 0. Shortening the array also pulls `position` back to the new end.
    bytes.resize(std::size_t(std::clamp(length, 0, largest)));
    position = std::min(position, this->length());
    return this->length();
}

std::string ByteArray::readUTFBytes(int count) {
    // Compares with the bytes that are left, because `position + count` could overflow. With
    // length 10 and position 8, a count of 3 is more than the 2 left and throws.
    if (position < 0 || count < 0 || count > length() - position) throw Error("End of file was encountered");
    position += count;
    return bytes.substr(std::size_t(position - count), std::size_t(count));
}

// The result points into `bytes` and is valid only until they change. With length 10, offset 4 and
// count 0 give the last 6 bytes, and offset 10 gives an empty piece. Offset 12 makes the count -2
// and throws.
std::string_view ByteArray::piece(int offset, int count) const {
    const int available = length() - offset;
    if (count == 0) count = available;
    if (offset < 0 || count < 0 || count > available) throw Error("The supplied index is out of bounds");
    return std::string_view(bytes).substr(std::size_t(offset), std::size_t(count));
}

void ByteArray::writeBytes(Ref<ByteArray> source, int offset, int length) {
    // Copied first, because the source may be this same array, and growing it could move the bytes
    // being read.
    write(std::string(source->piece(offset, length)));
}

void ByteArray::write(std::string_view data) {
    if (position < 0 || std::size_t(position) + data.size() > largest) throw Error("Too many bytes");
    const std::size_t end = std::size_t(position) + data.size();
    // A position beyond the end leaves a gap of zeros: writing 3 bytes at position 5 of a 2-byte
    // array makes it 8 long, with zeros at 2 to 4.
    if (end > bytes.size()) bytes.resize(end);
    bytes.replace(std::size_t(position), data.size(), data);
    position = int(end);
}

void ByteArray::clear() {
    bytes = {};
    position = 0;
}

int ByteArray::get(int index) const {
    return index >= 0 && index < length() ? static_cast<unsigned char>(bytes[std::size_t(index)]) : 0;
}

void ByteArray::set(int index, int value) {
    if (index < 0 || index >= largest) return;
    if (index >= length()) set_length(index + 1);
    // Keeps only the lowest 8 bits, so 300 is stored as 44.
    bytes[std::size_t(index)] = char(value);
}
