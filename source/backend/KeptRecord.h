// Keeps a file's original values when its record is edited and saved again. Members that weren't changed stay
// as they were in the file, even if they are missing, invalid or unknown to the game.
#pragma once

#include "core/core.h"

class KeptRecord {
public:
    KeptRecord() = default;
    // `file` is the record in the file. `read` has the values that the game took from it, including defaults.
    KeptRecord(const Record& file, const Record& read);

    // Returns the record to save: the members of `now` in their order, then the remaining members of the
    // file. A member that still has its value from `read` stays as it was in the file, or stays missing.
    Record with(const Record& now) const;

private:
    Record file_;
    // The values of `read` as JSON text, because the lists themselves may be changed later.
    std::unordered_map<std::string, std::string> read_;
};
