// A week: songs that belong together, as a file below "weeks/" describes them.
#pragma once

#include "core/core.h"

class WeekData final : public Object {
public:
    static const Class& classTable();
    void init(const Record& file, const std::string& name);

    std::string folder; // the mod that it comes from, if any
    // Each a list of name, health icon and colour, itself a list of red, green and blue.
    List<Value> songs;
    List<std::string> weekCharacters{nullptr};
    std::optional<std::string> weekBackground, weekBefore, storyName, weekName;
    bool startUnlocked = false, hiddenUntilUnlocked = false, hideStoryMode = false, hideFreeplay = false;
    std::optional<std::string> difficulties; // separated by commas
    std::optional<std::string> fileName;

    static Map weeksLoaded; // by name
    static List<std::string> weeksList;
    static Ref<WeekData> week(const std::string& name) { return weeksLoaded.get(name).to<Ref<WeekData>>(); }

    // The file that menus take for a week of that name; empty without one.
    static std::string fileOf(const std::string& name);
    static void reloadWeekFiles(bool isStoryMode = false);
    // Null when there is no such file or it can't be read.
    static Record getWeekFile(const std::string& path);
    static Record createWeekFile();
    // A song as menus show it: what its entry in the file leaves out is filled in, apart from the name.
    static List<Value> completeSong(const Value& entry);
    static Ref<WeekData> getCurrentWeek();
    static std::optional<std::string> getWeekFileName();
    static void setDirectoryFromWeek(const Ref<WeekData>& week = nullptr);
    static void addWeek(const std::string& name, const std::string& path, const std::string& directory, int i,
                        int originalLength);
};
