// The difficulties of the current song or week, and how the files of each are named.
#pragma once

#include "core/core.h"

class WeekData;

class Difficulty {
public:
    static const Class& classTable();

    static List<std::string> defaultList;
    static std::string defaultDifficulty; // its charts have no suffix
    static List<std::string> list;

    // Both mean the story's difficulty without an index.
    static std::string getFilePath(std::optional<int> index = {});
    static std::string getString(std::optional<int> index = {}, bool translate = true);
    static bool hasChart(const std::string& song, const std::string& suffix = "");
    // The one on which a song is played that nobody chooses a difficulty for: the second, or where the song
    // has no chart of that, the last one that it has. An index past the list is the plain chart.
    static int usualFor(const std::string& song);
    // In a story that is the plain chart, where there is one. Changes the list to the one that it counts in.
    static int chooseForStory(const std::string& song);
    static std::string getDefault() { return defaultDifficulty; }

    // Of the current week, if none is given.
    static void loadFromWeek(Ref<WeekData> week = nullptr);
    static void resetList();
    static void copyFrom(const List<std::string>& difficulties);
};
