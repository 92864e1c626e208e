// A record from a file on its way back: what nobody has changed stays as the file had it, be it missing, odd
// or unknown.
#pragma once

#include "core/core.h"

class KeptRecord {
public:
    KeptRecord() = default;
    // `read` are the values that were taken for the file's members.
    KeptRecord(const Record& file, const Record& read);

    // The members of `now` in their order, then the others of the file. Those that were not `read` count as
    // changed.
    Record with(const Record& now) const;

private:
    Record file_;
    // As texts, since lists are changed in place.
    std::unordered_map<std::string, std::string> read_;
};
