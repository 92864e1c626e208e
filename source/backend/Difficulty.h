// The difficulties of the current song or week, and the suffixes of their chart files.
#pragma once

#include "core/core.h"

class WeekData;

class Difficulty {
public:
    static const Class& classTable();

    static List<std::string> defaultList;
    static std::string defaultDifficulty; // its charts have no suffix
    static List<std::string> list;

    // getFilePath() returns the suffix of the chart file, such as "-hard". getString() returns the name of
    // the difficulty. Without an index, both use CurrentSong::storyDifficulty.
    static std::string getFilePath(std::optional<int> index = {});
    static std::string getString(std::optional<int> index = {}, bool translate = true);
    static bool hasChart(const std::string& song, const std::string& suffix = "");
    // Returns the index of the difficulty for a song if the player doesn't choose one: the second difficulty
    // or, if it has no chart, the last one that has a chart. An index past the end of the list means the
    // chart without a suffix.
    static int defaultIndexFor(const std::string& song);
    // Like defaultIndexFor(), but for a song of a story, where the chart without a suffix is preferred. Also
    // sets `list`, because the index refers to it.
    static int chooseForStory(const std::string& song);
    static std::string getDefault() { return defaultDifficulty; }

    // Uses the current week if none is given.
    static void loadFromWeek(Ref<WeekData> week = nullptr);
    static void resetList();
    static void copyFrom(const List<std::string>& difficulties);
};
