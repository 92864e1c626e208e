// A folder with cached listings, for many look-ups. The system reports files that are added, deleted or
// renamed, so the next refresh() finds new files.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class WatchedFolder {
public:
    explicit WatchedFolder(std::string path) : path_(std::move(path)) {}
    ~WatchedFolder();
    WatchedFolder(const WatchedFolder&) = delete;
    WatchedFolder& operator=(const WatchedFolder&) = delete;

    // One name in a path. A path is split once and can then be looked up in many folders.
    struct Part {
        std::string name, key;
    };
    using Parts = std::vector<Part>;
    static Parts split(std::string_view path);

    // Updates the listings. Call this before look-ups. Returns whether something has changed.
    bool refresh();
    // Whether a file or folder exists. Letter case and the spelling of accents don't matter: see nameKey().
    bool has(const Parts& path);
    bool has(const Part& subfolder, const Parts& path);
    // The folders directly in this folder, unsorted.
    std::vector<std::string> folders();

private:
    struct Entry {
        std::string name, path;
        bool isFolder = false, isListed = false;
        // By nameKey(). Several entries have the same key if their names differ only in letter case or in the
        // spelling of accents.
        std::unordered_multimap<std::string, std::unique_ptr<Entry>> entries{};
    };
    void forget() {
        root_ = {"", path_, true};
        brokenLinks_.clear();
    }
    void list(Entry& folder);
    Entry* find(Entry& folder, const Part& part);
    Entry* find(Entry* from, const Parts& path);

    const std::string path_;
    Entry root_;
    // Links without a target. The system doesn't report when the target is back.
    std::vector<std::string> brokenLinks_;
    int inotify_ = -1;
    std::uint64_t device_ = 0, inode_ = 0; // identify the folder on the disk, to notice when it was replaced
    bool isUnwatched_ = false; // the system can't report changes, so every refresh() drops the listings
};
