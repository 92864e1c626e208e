#include "states/editors/content/ChartBackups.h"
#include "../backend/GameFolder.h"

#include <algorithm>

#include <sys/wait.h>
#include <unistd.h>

namespace {
using ChartBackupsTest = GameFolder;

TEST_F(ChartBackupsTest, OnlyThoseThatNobodyNeedsAreDeletedTheOldestFirst) {
    // The clock may have been set back, so some dates lie in the future. Other programs may have left files
    // in the folder.
    const std::vector<std::string> needed = {"a_b_c..bkp", "a_b_c.old..bkp", "b_2020-03-06_14-05-09..bkp",
                                             "x_2020-99-06_14-05-09.old..bkp"};
    for (const std::string& name : needed) write("backups/" + name, "old");
    for (const char* name : {"a_song_2999-01-01_00-00-00.old..bkp", "a_song_2020-03-06_14-05-10.old..bkp",
                             "b_2020-03-06_14-05-08.old..bkp", "note.txt"})
        write(std::string("backups/") + name, "old");
    const std::string chart = "tweaks\\mod/data/a-song\\a_song.hard.json",
                      first = ChartBackups::write(chart, "first"),
                      second = ChartBackups::write(chart, "second");
    ChartBackups::markOld(first);
    ChartBackups::deleteOld(3);

    EXPECT_TRUE(first.starts_with("a_song.hard_2")) << first;
    EXPECT_EQ(Files::read("backups/" + second), "second");
    std::vector<std::string> names = ChartBackups::list(), expected = needed;
    expected.insert(expected.end(), {"a_song_2999-01-01_00-00-00.old..bkp",
                                     first.substr(0, first.size() - 5) + ".old..bkp", second});
    std::ranges::sort(names);
    std::ranges::sort(expected);
    EXPECT_EQ(names, expected);
    EXPECT_TRUE(Files::exists("backups/note.txt"));
}

TEST_F(ChartBackupsTest, WithoutALimitAllStay) {
    for (const char* chart : {"a.json", "b", ""}) ChartBackups::markOld(ChartBackups::write(chart, "text"));
    ChartBackups::deleteOld(0);
    const std::vector<std::string> names = ChartBackups::list();
    ASSERT_EQ(names.size(), 3u);
    EXPECT_TRUE(names[2].starts_with("unknown_"));
}

TEST_F(ChartBackupsTest, NamesTellTheOrderAlsoWithinOneSecond) {
    std::string before;
    for (int i = 0; i < 4; ++i) {
        const std::string name = ChartBackups::write("a.json", "text");
        EXPECT_LT(before, name);
        ChartBackups::markOld(name);
        ChartBackups::deleteOld(1); // which frees its name
        before = name;
    }
}

TEST_F(ChartBackupsTest, GamesThatChartTheSameTakeEachOtherNoName) {
    std::vector<pid_t> games;
    for (int i = 0; i < 4; ++i) {
        games.push_back(::fork());
        if (games.back() != 0) continue;
        for (int k = 0; k < 5; ++k) ChartBackups::write("a.json", "text");
        ::_exit(0);
    }
    for (const pid_t game : games) ::waitpid(game, nullptr, 0);
    EXPECT_EQ(ChartBackups::list().size(), 20u);
}
}
