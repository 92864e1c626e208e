// A week: a group of songs, as a file in "weeks/" describes it.
#pragma once

#include "core/core.h"

class WeekData final : public Object {
public:
    static const Class& classTable();
    void init(const Record& file, const std::string& name);

    std::string folder; // the folder of the week's mod; empty for weeks of the game itself
    // Each song is a list of its name, health icon and colour. The colour is a list of red, green and blue.
    List<Value> songs;
    List<std::string> weekCharacters{nullptr};
    std::optional<std::string> weekBackground, weekBefore, storyName, weekName;
    bool startUnlocked = false, hiddenUntilUnlocked = false, hideStoryMode = false, hideFreeplay = false;
    std::optional<std::string> difficulties; // separated by commas
    std::optional<std::string> fileName;

    static Map weeksLoaded; // by name
    static List<std::string> weeksList;
    static Ref<WeekData> week(const std::string& name) { return weeksLoaded.get(name).to<Ref<WeekData>>(); }

    // The path of the file that menus use for the week of this name. Empty if there is none.
    static std::string fileOf(const std::string& name);
    static void reloadWeekFiles(bool isStoryMode = false);
    // Null when there is no such file or it can't be read.
    static Record getWeekFile(const std::string& path);
    static Record createWeekFile();
    // Returns a song of a week file. Adds a default icon and colour if they are missing, but no name.
    static List<Value> completeSong(const Value& entry);
    static Ref<WeekData> getCurrentWeek();
    static std::optional<std::string> getWeekFileName();
    static void setDirectoryFromWeek(const Ref<WeekData>& week = nullptr);
    // Adds the week file at `path`, unless a week of this name was already added. The week belongs to the mod
    // in `directory` if `i` is at least `originalLength`.
    static void addWeek(const std::string& name, const std::string& path, const std::string& directory, int i,
                        int originalLength);
};
