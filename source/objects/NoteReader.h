// Turns the notes of a chart, section by section, into those that come down the screen.
#pragma once

#include "backend/Chart.h"
#include "objects/Note.h"

#include <unordered_map>

class NoteReader {
public:
    // Notes before `start` are left out, and holds end with the song at the latest.
    NoteReader(int columns, double playbackRate, double songEnd, double start = -1e300);

    void read(const Section& section);
    // All notes in the order of their times, a head before its hold.
    List<Ref<Note>> finish();

    List<std::string> types;
    int ghosts = 0; // left out, since they lay exactly under others

private:
    void read(const Section& section, const ChartNote& entry, bool isFirst);
    void dropGhosts(double time, int column, bool isPlayers, const std::optional<std::string>& type);
    void addHold(const Ref<Note>& head, double time);
    void stretch(Note& piece, double step) const;
    void place(Note& note) const;
    void add(const Ref<Note>& note, double time);

    const int columns_; // of each side
    const double playbackRate_, songEnd_, start_;
    const bool isPixel_, downScroll_, middleScroll_;
    double tempo_;
    Ref<Note> previous_;
    std::vector<Ref<Note>> notes_;
    std::unordered_multimap<double, std::size_t> byTime_; // by the time in the chart
};
