// Charts in the Kadra layout: one record with the notes of all difficulties, one of metadata. These functions
// work on records alone and leave those that they are given as they are.
#pragma once

#include "core/core.h"

class Kadra {
public:
    static const Class& classTable();
    static constexpr const char *chartVersion = "2.0.0", *metadataVersion = "2.2.3";

    // `chart` and `metadata` of a song. Without a difficulty all of the present list get the same notes, else
    // only the current one. Throws for a tempo that is none.
    static Record exportSong(const Record& song, const std::optional<std::string>& difficulty = {});
    static Record exportAs(const Record& song, const List<std::string>& difficulties);
    // `difficulties`, a map with a chart for each id, and `events` for a file of their own, or null.
    static Record convertToKelvo(const Record& chart, const Record& metadata);

    static Record emptySection();
    static int sortByTime(const Value& a, const Value& b);
    static List<Value> sorted(const List<Value>& entries);
};
