#include "backend/Mods.h"
#include "GameFolder.h"
#include "backend/CurrentSong.h"
#include "backend/Paths.h"
#include "backend/WeekData.h"

namespace {
class ModsTest : public GameFolder {
protected:
    ModsTest() { Mods::updatedOnState = false; }
    ~ModsTest() override {
        Mods::currentModDirectory.clear();
        CurrentSong::storyWeek = 0;
        CurrentSong::isStoryMode = false;
    }
    static std::string text(const List<std::string>& list) { return Value(list).toText(); }
};

TEST_F(ModsTest, KeepsTheListInStepWithTheFolders) {
    struct Case {
        std::string old, updated, top;
    };
    for (const char* folder : {"Alpha", "beta", "Songs", ".git"})
        Files::createFolder("tweaks/" + std::string(folder));
    write("tweaks/readme.txt");
    const Case cases[] = {
        {"", "Alpha|1\nbeta|1", "Alpha"},
        {"beta|0\r\ngone|1\r\nAlpha|1\r\n", "beta|0\nAlpha|1", "Alpha"},
        {"alpha |0\nALPHA|1", "Alpha|0\nbeta|1", "beta"},
        {"beta|yes\nAlpha", "beta|0\nAlpha|0", ""},
        {"\xEF\xBB\xBF"
         "beta|1|extra\nSongs|1",
         "beta|1\nSongs|1\nAlpha|1", "beta"},
        {"../tweaks/beta|1\n.git|1\n|1", "Alpha|1\nbeta|1", "Alpha"},
    };
    for (const Case& c : cases) {
        write("modsList.txt", c.old);
        Mods::updatedOnState = false;
        Mods::loadTopMod();
        EXPECT_EQ(Files::read("modsList.txt"), c.updated);
        EXPECT_EQ(Mods::currentModDirectory, c.top) << c.old;
    }
}

TEST_F(ModsTest, NeverLosesThePlayersList) {
    write("modsList.txt", "b|0\na|1");
    EXPECT_EQ(text(Mods::parseList().all), "[]"); // the folder of mods is missing
    Files::createFolder("tweaks"); // an empty folder, as when the disk with the mods isn't mounted
    Mods::updateModList();
    EXPECT_EQ(Files::read("modsList.txt"), "b|0\na|1");

    Files::createFolder("tweaks/a");
    write("modsList.txt", "Dear diary");
    Mods::updateModList();
    EXPECT_EQ(Files::read("modsList.txt"), "a|1");
    write("modsList.txt", "|| not a list either ||");
    Mods::updateModList();
    EXPECT_EQ(Files::read("modsList.txt.bad"), "Dear diary");
    EXPECT_EQ(Files::read("modsList.txt.bad2"), "|| not a list either ||");

    Files::remove("modsList.txt");
    Files::createFolder("modsList.txt"); // can neither be read nor written
    Mods::updateModList();
    EXPECT_EQ(text(Mods::parseList().enabled), "[a]");
}

TEST_F(ModsTest, WaitsForTheTargetsOfLinks) {
    Files::createFolder("tweaks/a");
    std::filesystem::create_symlink("../disk/b", "tweaks/b");
    write("modsList.txt", "b|0\na|1");
    Mods::updateModList();
    EXPECT_EQ(Files::read("modsList.txt"), "b|0\na|1");
    EXPECT_EQ(text(Mods::getModDirectories()), "[a]");
    Files::createFolder("disk/b");
    EXPECT_EQ(text(Mods::getModDirectories()), "[a,b]");
}

TEST_F(ModsTest, ReadsPacks) {
    write("tweaks/a/pack.json", "{runsGlobally: true, // yes\n}");
    write("tweaks/b/pack.json", "{\"runsGlobally\": \"1\"}");
    write("tweaks/c/pack.json", "{\"runsGlobally\": 1}");
    write("tweaks/d/pack.json", "");
    write("tweaks/e/pack.json", "[1, 2]");
    write("tweaks/f/pack.json", "{\"runsGlobally\": {{{");
    Files::createFolder("tweaks/g/pack.json");
    EXPECT_EQ(text(Mods::pushGlobalMods()), "[a,c]");
    EXPECT_FALSE(Mods::getPack("d"));
    EXPECT_FALSE(Mods::getPack());
}

TEST_F(ModsTest, MergesCopiesOfATextFile) {
    write("assets/shared/data/list.txt", "one\n\n two \n");
    write("tweaks/b/data/list.txt", "three\r\none");
    write("tweaks/data/list.txt", "four");
    Paths::setCurrentLevel("shared");
    Mods::currentModDirectory = "b";
    EXPECT_EQ(text(Mods::directoriesWithFile("assets/shared/", "data/list.txt")),
              "[assets/shared/data/list.txt,tweaks/b/data/list.txt,tweaks/data/list.txt]");
    Paths::currentLevel.reset();
    EXPECT_EQ(text(Mods::mergeAllTextsNamed("data/list.txt", "shared")), "[one,two,three,four]");
    EXPECT_EQ(text(Mods::mergeAllTextsNamed("data/list.txt", {}, true)), "[one,two,three,one,four]");
}

TEST_F(ModsTest, LoadsWeeksInOrder) {
    write("assets/shared/weeks/weekList.txt", "base\nabsent\nboth");
    write("assets/shared/weeks/base.json",
          "{\"songs\": [[\"A\", \"face\", [1, 2, 3]]], \"hideFreeplay\": true}");
    write("assets/shared/weeks/both.json", "{\"storyName\": \"shared\"}");
    write("tweaks/weeks/both.json", "{\"storyName\": \"tweaks\", \"fileName\": \"x\"}");
    write("tweaks/m/weeks/extra.json", "{songs: [[\"B\"], 7, [\"C\", \"dad\", [9]]], difficulties: 'Hard',}");
    write("tweaks/m/weeks/listed.json", R"({"songs": 5, "weekCharacters": "bf", "weekBefore": [1],
                                            "hideFreeplay": "1", "startUnlocked": 1.5})");
    write("tweaks/m/weeks/weekList.txt", "listed");
    write("tweaks/m/weeks/broken.json", "}{");
    write("tweaks/off/weeks/off.json", "{}");
    write("modsList.txt", "m|1\noff|0");

    WeekData::reloadWeekFiles();
    EXPECT_EQ(text(WeekData::weeksList), "[both,listed,extra]");
    WeekData::reloadWeekFiles(true);
    EXPECT_EQ(text(WeekData::weeksList), "[base,both,listed,extra]");

    const auto both = WeekData::week("both"), extra = WeekData::week("extra");
    EXPECT_EQ(both->storyName, "tweaks");
    EXPECT_EQ(both->fileName, "both");
    EXPECT_EQ(both->folder, "");
    EXPECT_FALSE(both->difficulties);
    EXPECT_TRUE(both->songs.empty());
    const auto listed = WeekData::week("listed");
    EXPECT_TRUE(listed->songs.empty());
    EXPECT_TRUE(listed->startUnlocked);
    EXPECT_EQ(listed->weekBefore, "[1]");
    EXPECT_EQ(Value(extra->songs).toText(), "[[B,face,[146,113,253]],[C,dad,[146,113,253]]]");

    CurrentSong::storyWeek = 3;
    EXPECT_EQ(WeekData::getCurrentWeek(), extra);
    WeekData::setDirectoryFromWeek(extra);
    EXPECT_EQ(Mods::currentModDirectory, "m");
    WeekData::setDirectoryFromWeek();
    EXPECT_EQ(Mods::currentModDirectory, "");
    CurrentSong::storyWeek = 4;
    EXPECT_FALSE(WeekData::getCurrentWeek());
}
}
