// All reading and writing of files. Paths use "/" or "\"; a name that isn't there as written is found without
// regard to letter case or to how its accents are spelled. What fails throws an Error with path and reason.
// Any thread may use it.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Files {
    static bool exists(std::string_view path); // file or folder
    static bool isFolder(std::string_view path);
    // The path as it stands on the disk, if there is one.
    static std::optional<std::string> find(std::string_view path);

    static std::string read(std::string_view path);
    // As UTF-8, also from UTF-16: without a byte-order mark; broken bytes are replaced.
    static std::string readText(std::string_view path);
    // Whole or not at all: an old file stays until the new one is complete.
    static void write(std::string_view path, std::string_view bytes);
    // The same, and a power cut costs neither of the two. For what people make and keep; takes about 10 ms.
    static void save(std::string_view path, std::string_view bytes);
    // Under this very name, also beside one in other letter case.
    static void saveExactly(std::string_view path, std::string_view bytes);
    // Until a new file is complete, its name goes on with this, which no person writes, and with letters and
    // digits.
    static constexpr const char* unsavedMark = ".unsaved-";
    // What a game that was killed while it wrote the file has left beside it.
    static void removeLeftovers(std::string_view path);
    static void copy(std::string_view from, std::string_view to);
    static void remove(std::string_view path);
    static void rename(std::string_view from, std::string_view to);
    // Keeps a broken file as "….bad", beside older ones, and returns its new path.
    static std::string setAside(std::string_view path);
    static void createFolder(std::string_view path); // with its parents

    // Names only, sorted without regard to letter case.
    static std::vector<std::string> list(std::string_view folder);

    // A path from outside, kept below a folder: nothing when its ".." lead out of it.
    static std::optional<std::string> inside(std::string_view folder, std::string_view path);
};
