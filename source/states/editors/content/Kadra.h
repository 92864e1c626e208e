// Converts charts from and to the Kadra layout, which has one record with the notes of all difficulties and
// one with metadata. The functions leave their arguments unchanged.
#pragma once

#include "core/core.h"

class Kadra {
public:
    static const Class& classTable();
    static constexpr const char *chartVersion = "2.0.0", *metadataVersion = "2.2.3";

    // Returns a record with `chart` and `metadata`. If `difficulty` isn't null, whatever its text, the record
    // contains only the current difficulty. Otherwise, all difficulties of the song get the same notes.
    // Throws if the chart has an impossible tempo.
    static Record exportSong(const Record& song, const std::optional<std::string>& difficulty = {});
    static Record exportAs(const Record& song, const List<std::string>& difficulties);
    // Returns a record with `difficulties`, which maps the name of each difficulty to its chart, and
    // `events`, which is the content of an events file or null.
    static Record convertToKelvo(const Record& chart, const Record& metadata);

    static Record emptySection();
    static int sortByTime(const Value& a, const Value& b);
    static List<Value> sorted(const List<Value>& entries);
};
