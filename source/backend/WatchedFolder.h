// A folder in which files are looked up so often that its listings stay in memory. The system tells when
// anything in it changes, so a new file is seen at once.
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

    // A path taken apart once, to be looked for in many folders.
    struct Part {
        std::string name, key;
    };
    using Parts = std::vector<Part>;
    static Parts split(std::string_view path);

    // Takes in what has changed since; to be called before look-ups. True when anything has.
    bool refresh();
    // Whether a file or folder is there, as written or else in another spelling: see nameKey().
    bool has(const Parts& path);
    bool has(const Part& subfolder, const Parts& path);
    // The folders right in it, in no order.
    std::vector<std::string> folders();

private:
    struct Entry {
        std::string name, path;
        bool isFolder = false, isListed = false;
        // By key; several when only the letter case or the spelling of accents tells them apart.
        std::unordered_multimap<std::string, std::unique_ptr<Entry>> entries{};
    };
    void forget() {
        root_ = {"", path_, true};
        lostLinks_.clear();
    }
    void list(Entry& folder);
    Entry* find(Entry& folder, const Part& part);
    Entry* find(Entry* from, const Parts& path);

    const std::string path_;
    Entry root_;
    std::vector<std::string> lostLinks_; // whose target is away: nobody tells when it is back
    int notices_ = -1;
    std::uint64_t device_ = 0, number_ = 0; // of the folder that stood there last
    bool isBlind_ = false;                  // the system tells nothing: every look-up asks the disk
};
