// Creates the notes of a song from the sections of its chart.
#pragma once

#include "backend/Chart.h"
#include "objects/Note.h"

#include <unordered_map>

class NoteReader {
public:
    // Skips notes before `start`, and shortens holds that last longer than the song. Times are in
    // milliseconds.
    NoteReader(int columns, double playbackRate, double songEnd, double start = -1e300);

    void read(const Section& section);
    // Returns all notes, sorted by time. The start of a hold comes before its pieces.
    List<Ref<Note>> finish();

    List<std::string> types;
    int ghosts = 0; // how many notes were removed because another note had the same time, lane and type

private:
    void read(const Section& section, const ChartNote& entry, bool isFirst);
    void dropGhosts(double time, int column, bool isPlayers, const std::optional<std::string>& type);
    void addHold(const Ref<Note>& head, double time);
    void stretch(Note& piece, double step) const;
    void place(Note& note) const;
    void add(const Ref<Note>& note, double time);

    const int columns_; // lanes for each side
    const double playbackRate_, songEnd_, start_;
    const bool isPixel_, downScroll_, middleScroll_;
    double tempo_;
    Ref<Note> previous_;
    std::vector<Ref<Note>> notes_;
    std::unordered_multimap<double, std::size_t> byTime_; // indices in `notes_`, by the time in the chart
};
