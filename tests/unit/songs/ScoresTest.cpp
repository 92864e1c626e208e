#include "../backend/GameFolder.h"
#include "backend/Difficulty.h"
#include "backend/Highscore.h"
#include "backend/WeekData.h"
#include "core/Files.h"
#include "flixel/FlxG.h"
#include "flixel/util/FlxSave.h"

namespace {
std::string joined(const List<std::string>& names) {
    std::string text;
    for (const std::string& name : names) text += "[" + name + "]";
    return text;
}

TEST(DifficultyTest, ReadsTheNamesOfAWeek) {
    const auto week = make<WeekData>(WeekData::createWeekFile(), "week");
    for (const auto& [names, list] : {std::pair("", "[Easy][Normal][Hard]"),
                                      {"A , B ,C,", "[A ][B][C]"},
                                      {",Hard", "[old]"},
                                      {",Easy,,Hard", "[Easy][Hard]"},
                                      {"  One  ", "[One]"}}) {
        Difficulty::copyFrom({"old"});
        week->difficulties = names;
        Difficulty::loadFromWeek(week);
        EXPECT_EQ(joined(Difficulty::list), list) << names;
    }
}

TEST(DifficultyTest, NamesTheFilesOfCharts) {
    Difficulty::copyFrom({"Easy", "NORMAL", "Very Hard"});
    EXPECT_EQ(Difficulty::getFilePath(0), "-easy");
    EXPECT_EQ(Difficulty::getFilePath(1), "");
    EXPECT_EQ(Difficulty::getFilePath(2), "-very-hard");
    EXPECT_EQ(Difficulty::getFilePath(3), "");
    EXPECT_EQ(Difficulty::getString(-1), "Normal");
}

class HighscoreTest : public GameFolder {
protected:
    HighscoreTest() {
        FlxSave::setFolder("saves");
        FlxG::save->bind("scores");
        for (const char* map : {"weekScores", "songScores", "songRating"})
            Value(&Highscore::classTable()).set(map, Map());
        Difficulty::resetList();
    }
    ~HighscoreTest() override {
        FlxG::save->close();
        FlxSave::setFolder(testing::TempDir());
    }
};

TEST_F(HighscoreTest, KeepsTheBest) {
    EXPECT_EQ(Highscore::formatSong("Test Song!", 2), "test-song-hard");
    Highscore::saveScore("Test Song!", 500, 2, 0.9);
    Highscore::saveScore("Test Song!", 500, 2, 0.95);
    EXPECT_EQ(Highscore::getRating("Test Song!", 2), 0.9);
    Highscore::saveScore("Test Song!", 501, 2, -1);
    EXPECT_EQ(Highscore::getScore("Test Song!", 2), 501);
    EXPECT_EQ(Highscore::getRating("Test Song!", 2), 0.9);
    Highscore::saveScore(std::nullopt, 9);
    EXPECT_EQ(Highscore::getScore("never played", 1), 0);
    EXPECT_TRUE(Highscore::songScores().has("never-played"));
    Highscore::saveWeekScore("week", 7, 1);
    Highscore::saveWeekScore("week", 3, 1);
    EXPECT_EQ(Highscore::getWeekScore("week", 1), 7);
    Highscore::resetWeek("week", 1);
    EXPECT_EQ(Highscore::getWeekScore("week", 1), 0);
}

TEST_F(HighscoreTest, KeepsTheBestOfTwoGames) {
    Highscore::saveScore("both", 500, 1, 0.5);
    FlxSave::endFrame();
    Files::write("saves/scores.save",
                 R"({"songScores":{"$map":["both",1000,"theirs",7]},"songRating":{"$map":["both",0.9]},)"
                 R"("weekScores":{"$map":["week",9]}})");
    EXPECT_EQ(Highscore::getScore("theirs", 1), 0); // asking for this score must not remove it
    Highscore::saveScore("both", 800, 1, 0.95);
    Highscore::saveScore("mine", 3, 1, 0.25);
    Highscore::saveWeekScore("week", 5, 1);
    FlxSave::endFrame();
    EXPECT_EQ(Files::read("saves/scores.save"),
              R"({"songScores":{"$map":["both",1000,"theirs",7,"mine",3]},)"
              R"("songRating":{"$map":["both",0.9,"mine",0.25]},"weekScores":{"$map":["week",9]}})");
    Highscore::saveScore("both", 1200, 1, 0.8);
    FlxSave::endFrame();
    EXPECT_NE(Files::read("saves/scores.save").find("1200"), std::string::npos);
}

TEST_F(HighscoreTest, TakesOnlyScoresFromTheSlot) {
    Highscore::saveScore("song", 3, 1, 0.5);
    FlxG::save->data["songScores"].put("odd", "text");
    FlxG::save->data.set("songRating", 12);
    Value(&Highscore::classTable()).set("songRating", "nonsense");
    Highscore::load();
    EXPECT_EQ(Highscore::songScores().size(), 1u);
    EXPECT_EQ(Highscore::getScore("song", 1), 3);
    EXPECT_EQ(Highscore::getRating("song", 1), 0.5);
}
}
