#include "backend/WeekData.h"

#include "backend/CoolUtil.h"
#include "backend/CurrentSong.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "backend/RecordFile.h"
#include "core/Files.h"
#include "core/Log.h"

Map WeekData::weeksLoaded;
List<std::string> WeekData::weeksList;

List<Value> WeekData::completeSong(const Value& entry) {
    const auto given = entry.to<List<Value>>();
    const List<Value> song = given ? given.copy() : List<Value>();
    if (!song[1].isText()) song.set(1, "face");
    const auto color = song[2].to<List<Value>>();
    if (!color || color.size() < 3) song.set(2, List<int>{146, 113, 253});
    return song;
}

namespace {
List<Value> songsOf(const Value& listed, const std::string& week) {
    List<Value> songs;
    if (!listed.isList()) return songs;
    for (const Value& entry : listed.to<List<Value>>()) {
        const List<Value> song = WeekData::completeSong(entry);
        if (song[0].isText())
            songs.push(song);
        else
            trace("Week " + week + ": left out a song without a name");
    }
    return songs;
}

bool isVisible(const WeekData& week, bool isStoryMode) {
    return !(isStoryMode ? week.hideStoryMode : week.hideFreeplay);
}

void registerWeek(const Ref<WeekData>& week, const std::string& name) {
    WeekData::weeksLoaded.set(name, week);
    WeekData::weeksList.push(name);
}

constexpr int modsAt = 2;
// Returns the folders that are searched for weeks. If several contain a week of the same name, the first one
// is used. The folders from index `modsAt` on belong to mods.
std::vector<std::string> directoriesOfWeeks() {
    std::vector<std::string> directories = {Paths::mods(), Paths::getSharedPath()};
    for (const std::string& mod : Mods::parseList().enabled) directories.push_back(Paths::mods(mod + "/"));
    return directories;
}

// Returns "mod" for "tweaks/mod/".
std::string modOf(const std::string& directory) { return directory.substr(7, directory.size() - 8); }
}

const Class& WeekData::classTable() {
    static const Class& table = define<WeekData, Object>("backend.WeekData")
                                    .constructor<Record, std::string>()
                                    .field("folder", &WeekData::folder)
                                    .field("songs", &WeekData::songs)
                                    .field("weekCharacters", &WeekData::weekCharacters)
                                    .field("weekBackground", &WeekData::weekBackground)
                                    .field("weekBefore", &WeekData::weekBefore)
                                    .field("storyName", &WeekData::storyName)
                                    .field("weekName", &WeekData::weekName)
                                    .field("startUnlocked", &WeekData::startUnlocked)
                                    .field("hiddenUntilUnlocked", &WeekData::hiddenUntilUnlocked)
                                    .field("hideStoryMode", &WeekData::hideStoryMode)
                                    .field("hideFreeplay", &WeekData::hideFreeplay)
                                    .field("difficulties", &WeekData::difficulties)
                                    .field("fileName", &WeekData::fileName)
                                    .statics("weeksLoaded", &weeksLoaded)
                                    .statics("weeksList", &weeksList)
                                    .staticMethod("reloadWeekFiles", &reloadWeekFiles, {false})
                                    .staticMethod("getWeekFile", &getWeekFile)
                                    .staticMethod("createWeekFile", &createWeekFile)
                                    .staticMethod("getCurrentWeek", &getCurrentWeek)
                                    .staticMethod("getWeekFileName", &getWeekFileName)
                                    .staticMethod("setDirectoryFromWeek", &setDirectoryFromWeek, {nullptr})
                                    .staticMethod("addWeek", &addWeek);
    return table;
}

void WeekData::init(const Record& file, const std::string& name) {
    const Value self = this;
    for (const auto& field : classTable().members()) {
        const bool isNoFlag = field.storage == Class::Member::PlainBool && file[field.name].isText();
        if (file.has(field.name) && !isNoFlag) self.set(field.name, file[field.name]);
    }
    songs = songsOf(file["songs"], name);
    fileName = name;
}

std::string WeekData::fileOf(const std::string& name) {
    for (const std::string& directory : directoriesOfWeeks())
        if (const std::string file = directory + "weeks/" + name + ".json"; Files::exists(file)) return file;
    return "";
}

void WeekData::reloadWeekFiles(bool isStoryMode) {
    weeksList = {};
    weeksLoaded.clear();
    const std::vector<std::string> directories = directoriesOfWeeks();

    for (const std::string& name : CoolUtil::coolTextFile(Paths::getSharedPath("weeks/weekList.txt"))) {
        for (int i = 0; i < int(directories.size()) && !weeksLoaded.has(name); ++i) {
            const Record file = getWeekFile(directories[i] + "weeks/" + name + ".json");
            if (!file) continue;
            const Ref<WeekData> week = make<WeekData>(file, name);
            if (i >= modsAt) week->folder = modOf(directories[i]);
            if (isVisible(*week, isStoryMode)) registerWeek(week, name);
        }
    }

    for (int i = 0; i < int(directories.size()); ++i) {
        const std::string folder = directories[i] + "weeks/";
        if (!Files::isFolder(folder)) continue;
        for (const std::string& name : CoolUtil::coolTextFile(folder + "weekList.txt"))
            addWeek(name, folder + name + ".json", directories[i], i, modsAt);
        for (const std::string& file : CoolUtil::namesIn(folder))
            if (file.ends_with(".json") && !Files::isFolder(folder + file))
                addWeek(file.substr(0, file.size() - 5), folder + file, directories[i], i, modsAt);
    }
}

void WeekData::addWeek(const std::string& name, const std::string& path, const std::string& directory, int i,
                       int originalLength) {
    const std::string folder = i < originalLength ? "" : modOf(directory);
    if (weeksLoaded.has(name)) {
        const std::string& first = WeekData::week(name)->folder;
        if (first != folder && Files::exists(path))
            traceOnce(path + " is left out: " + (first.empty() ? "the game" : first) +
                      " has a week of that name");
        return;
    }
    const Record file = getWeekFile(path);
    if (!file) return;
    const Ref<WeekData> week = make<WeekData>(file, name);
    week->folder = folder;
    if (isVisible(*week, CurrentSong::isStoryMode)) registerWeek(week, name);
}

Record WeekData::getWeekFile(const std::string& path) {
    // Names in "weekList.txt" may contain "..", but must not lead out of the game's folder.
    return readRecord(Files::resolveInside("", path).value_or(""), parseTolerantJson);
}

Record WeekData::createWeekFile() {
    List<Value> songs;
    for (const char* name : {"First Song", "Second Song", "Third Song"})
        songs.push(completeSong(List<Value>{Value(name)}));
    return {{"songs", songs},
            {"hiddenUntilUnlocked", false},
            {"hideFreeplay", false},
            {"weekBackground", "stage"},
            {"difficulties", ""},
            {"weekCharacters", List<std::string>{"bf", "bf", "gf"}},
            {"storyName", "Your New Week"},
            {"weekName", "Custom Week"},
            {"hideStoryMode", false},
            {"weekBefore", "pier"},
            {"startUnlocked", true}};
}

Ref<WeekData> WeekData::getCurrentWeek() {
    const auto name = getWeekFileName();
    return name ? week(*name) : nullptr;
}

std::optional<std::string> WeekData::getWeekFileName() {
    const int index = CurrentSong::storyWeek;
    return index >= 0 && index < int(weeksList.size()) ? std::optional(weeksList[index]) : std::nullopt;
}

void WeekData::setDirectoryFromWeek(const Ref<WeekData>& week) {
    Mods::currentModDirectory = week ? week->folder : "";
}
