#include "states/editors/content/ChartBackups.h"
#include "../backend/GameFolder.h"

#include <algorithm>

namespace {
using ChartBackupsTest = GameFolder;

TEST_F(ChartBackupsTest, TheOldestGoButNeverOneWithoutADateNorTheNewOne) {
    // The clock may have been set back, and others may have left files there.
    for (const char* name :
         {"a_song_2999-01-01_00-00-00..bkp", "a_song_2020-03-06_14-05-10..bkp", "b_2020-03-06_14-05-09..bkp",
          "a_b_c..bkp", "x_2020-99-06_14-05-09..bkp", "note.txt"})
        write(std::string("backups/") + name, "old");
    ChartBackups::write("tweaks\\mod/data/a-song\\a_song.hard.json", "new", 2);

    std::vector<std::string> names = ChartBackups::list();
    const auto isNew = [](const std::string& name) { return Files::read("backups/" + name) == "new"; };
    const auto written = std::ranges::find_if(names, isNew);
    ASSERT_NE(written, names.end());
    EXPECT_TRUE(written->starts_with("a_song.hard_2")) << *written;
    names.erase(written);
    EXPECT_EQ(names, (std::vector<std::string>{"a_b_c..bkp", "a_song_2999-01-01_00-00-00..bkp",
                                               "x_2020-99-06_14-05-09..bkp"}));
    EXPECT_TRUE(Files::exists("backups/note.txt"));
}

TEST_F(ChartBackupsTest, WithoutALimitAllStay) {
    for (const char* chart : {"a.json", "b", ""}) ChartBackups::write(chart, "text", 0);
    const std::vector<std::string> names = ChartBackups::list();
    ASSERT_EQ(names.size(), 3u);
    EXPECT_TRUE(names[2].starts_with("unknown_"));
}
}
