// Reads and writes files. Paths may use "/" or "\". If no file has exactly the given name, a file is found
// whose name differs only in letter case or in the encoding of accents. Failures throw an Error with the path
// and the reason. Thread-safe.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Files {
    static bool exists(std::string_view path); // file or folder
    static bool isFolder(std::string_view path);
    // Finds a file or folder and returns its path, with all names spelled as on the disk. Returns nullopt if
    // it doesn't exist.
    static std::optional<std::string> find(std::string_view path);

    static std::string read(std::string_view path);
    // The content as UTF-8, without a byte-order mark. UTF-16 is converted, and invalid bytes become U+FFFD.
    static std::string readText(std::string_view path);
    // Replaces a file only when the new one is complete, so that a failure leaves the old file as it was.
    static void write(std::string_view path, std::string_view bytes);
    // Like write(), but safe against a power cut, too. Takes about 10 ms, so it is only for files that
    // must not be lost, such as charts and save slots.
    static void save(std::string_view path, std::string_view bytes);
    // Like save(), but under exactly this name, even beside a file whose name differs only in letter case.
    static void saveExactly(std::string_view path, std::string_view bytes);
    // While a file is being written, its temporary name is the final name followed by this mark and random
    // characters.
    static constexpr const char* unsavedMark = ".unsaved-";
    // Deletes the temporary files that a killed game left while it wrote this file. Keeps those that are less
    // than an hour old.
    static void removeLeftovers(std::string_view path);
    static void copy(std::string_view from, std::string_view to);
    static void remove(std::string_view path);
    static void rename(std::string_view from, std::string_view to);
    // Renames a broken file to "….bad", or "….bad2" and so on if that exists, and returns the new path.
    static std::string setAside(std::string_view path);
    static void createFolder(std::string_view path); // with its parents

    // Returns the names of the files and folders in a folder, sorted without regard to letter case.
    static std::vector<std::string> list(std::string_view folder);

    // Joins a path from a script or a mod to a folder. Returns nullopt if ".." in the path would lead out of
    // the folder, or if the path contains a zero byte.
    static std::optional<std::string> resolveInside(std::string_view folder, std::string_view path);
};
