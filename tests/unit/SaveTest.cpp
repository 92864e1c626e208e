#include "core/Files.h"
#include "core/core.h"
#include "flixel/util/FlxAxes.h"
#include "flixel/util/FlxSave.h"
#include "flixel/util/SaveText.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>

namespace {
TEST(SaveText, KeepsKindsApart) {
    const Map map{{1, "int"}, {"1", "text"}, {"", nullptr}};
    const Record inner{{"$map", 1}, {"$$x", 2}, {"", 3}};
    const Record data{{"int", 1},
                      {"float", 1.0},
                      {"exact", 0.1 + 0.2},
                      {"huge", 1e300},
                      {"endless", -HUGE_VAL},
                      {"text", "a\n\"é\x01"},
                      {"null", nullptr},
                      {"axis", FlxAxes::XY},
                      {"map", map},
                      {"list", List<Value>{true, inner}},
                      {"call", Function<void()>([] {})},
                      {"object", make<FlxSave>()}};
    const Record read = parseSaveText(saveText(data));
    EXPECT_EQ(read.size(), data.size());
    EXPECT_TRUE(read["int"].isInt());
    EXPECT_TRUE(read["float"].isFloat());
    for (const char* same : {"int", "float", "exact", "huge", "endless", "text", "null", "axis"})
        EXPECT_EQ(read[same], data[same]) << same;
    EXPECT_TRUE(read.has("null"));
    EXPECT_TRUE(read["call"].isNull() && read["object"].isNull());
    const Map readMap = read["map"].to<Map>();
    EXPECT_EQ(readMap.size(), 3u);
    EXPECT_EQ(readMap[1], Value("int"));
    EXPECT_EQ(readMap["1"], Value("text"));
    EXPECT_EQ(read["list"].at(1).toText(), inner.data()->toString());
}

class SaveTest : public testing::Test {
protected:
    SaveTest() {
        std::string pattern = testing::TempDir() + "save-XXXXXX";
        folder = mkdtemp(pattern.data());
        FlxSave::setFolder(folder);
    }
    ~SaveTest() override {
        FlxSave::setFolder(testing::TempDir());
        std::filesystem::remove_all(folder);
    }
    // Writes unsaved data and forgets all slots, as when the program ends and starts again.
    void restart() { FlxSave::setFolder(folder); }
    Ref<FlxSave> bound(const char* name, const char* path = "Maker/game") {
        const auto save = make<FlxSave>();
        EXPECT_TRUE(save->bind(name, path));
        return save;
    }
    std::string folder;
};

TEST_F(SaveTest, SharesAndKeepsASlot) {
    const auto first = bound("slot"), second = bound("Slot");
    first->data.set("a", 1);
    EXPECT_EQ(second->data["a"], Value(1));
    EXPECT_TRUE(first->flush());
    first->data.set("a", 2);
    EXPECT_TRUE(first->flush());
    EXPECT_NE(Files::read(folder + "/Maker/game/slot.save").find('1'), std::string::npos);
    FlxSave::endFrame();
    EXPECT_EQ(Files::read(folder + "/Maker/game/slot.save"), "{\"a\":2}");
    first->data.set("a", 3);
    restart();
    EXPECT_EQ(bound("slot")->data["a"], Value(3));
}

// If two games run at the same time, each writes only the entries that it has changed.
TEST_F(SaveTest, LeavesWhatAnotherGameHasWritten) {
    const std::string file = folder + "/slot.save";
    Files::write(file, R"({"a":1,"b":1,"c":1,"d":1,"e":1,"scores":{"$map":["x",1,"y",1,"z",1]}})");
    restart();
    const auto save = bound("slot", "");
    Files::write(file, R"({"a":2,"b":2,"c":1,"e":1,"f":2,"scores":{"$map":["x",2,"y",1,"w",2]}})");
    save->data.set("b", 3);
    save->data.remove("e");
    save->data["scores"].to<Map>().set("y", 3);
    EXPECT_TRUE(save->flush());
    const std::string both = R"({"a":2,"b":3,"c":1,"f":2,"scores":{"$map":["x",2,"y",3,"w",2]}})";
    EXPECT_EQ(Files::read(file), both);
    FlxSave::endFrame();
    save->data.set("c", 3);
    EXPECT_TRUE(save->flush());
    EXPECT_EQ(Files::read(file).find("\"a\":2,\"b\":3,\"c\":3"), 1u);
}

// If another program has damaged the file, the game writes all its data again.
TEST_F(SaveTest, WritesAllOverADamagedFile) {
    const std::string file = folder + "/slot.save";
    const auto save = bound("slot", "");
    save->data.set("a", 1);
    EXPECT_TRUE(save->flush());
    Files::write(file, "{\"b\":");
    FlxSave::endFrame();
    save->data.set("c", 1);
    EXPECT_TRUE(save->flush());
    EXPECT_EQ(Files::read(file), "{\"a\":1,\"c\":1}");
    EXPECT_EQ(Files::read(file + ".bad"), "{\"b\":");
    Files::remove(file);
    FlxSave::endFrame();
    EXPECT_TRUE(save->flush());
    EXPECT_EQ(Files::read(file), "{\"a\":1,\"c\":1}");
}

TEST_F(SaveTest, ErasesTheDataAndStaysBound) {
    const auto save = bound("slot");
    save->data.set("a", 1);
    save->flush();
    EXPECT_TRUE(save->erase());
    EXPECT_TRUE(save->isBound());
    EXPECT_EQ(save->data.size(), 0u);
    EXPECT_TRUE(save->close());
    EXPECT_FALSE(save->data);
    EXPECT_FALSE(save->flush());
    restart();
    EXPECT_EQ(Files::read(folder + "/Maker/game/slot.save"), "{}")
        << "the empty file stays, or another running game would write its data again";
}

TEST_F(SaveTest, SetsDamagedFilesAside) {
    for (const char* text : {"", "{\"a\":", "[]", "{\"$map\":[1]}", "{\"$new\":[]}"}) {
        Files::write(folder + "/slot.save", text);
        restart();
        const auto save = bound("slot", "");
        EXPECT_EQ(save->data.size(), 0u);
        save->data.set("a", 1);
        EXPECT_TRUE(save->flush());
    }
    EXPECT_EQ(Files::read(folder + "/slot.save.bad3"), "[]");
}

TEST_F(SaveTest, ReportsWhatCannotBeWritten) {
    const auto save = bound("slot", "");
    save->data.set("a", 1);
    Files::createFolder(folder + "/slot.save");
    EXPECT_FALSE(save->flush());
}

// A value that can't be written is saved as null, and all others are saved as they are.
TEST_F(SaveTest, SavesListsInsideThemselvesAsNull) {
    const auto save = bound("slot", "");
    const List<Value> itself{1};
    itself.push(itself);
    save->data.set("a", itself);
    save->data.set("b", 2);
    EXPECT_TRUE(save->flush());
    EXPECT_EQ(Files::read(folder + "/slot.save"), "{\"a\":[1,null],\"b\":2}");
    itself.clear();
}

// A file that can't be read at the moment is neither moved nor overwritten. The next bind() tries to read it
// again.
TEST_F(SaveTest, WaitsForAFileThatCannotBeRead) {
    Files::createFolder(folder + "/slot.save");
    restart();
    const auto save = bound("slot", "");
    save->data.set("b", 2);
    EXPECT_FALSE(save->flush());
    std::filesystem::remove(folder + "/slot.save");
    Files::write(folder + "/slot.save", "{\"a\":1}");
    FlxSave::endFrame();
    EXPECT_FALSE(save->flush());
    EXPECT_EQ(bound("slot", "")->data["a"], Value(1));
    EXPECT_EQ(save->data["a"], Value(1));
    FlxSave::endFrame();
    EXPECT_TRUE(save->flush());
}

TEST_F(SaveTest, WaitsForTheEndOfASong) {
    const auto save = bound("slot", "");
    save->data.set("a", 1);
    FlxSave::isDelayed = true;
    save->flush();
    FlxSave::endFrame();
    EXPECT_FALSE(Files::exists(folder + "/slot.save"));
    FlxSave::isDelayed = false;
    FlxSave::endFrame();
    EXPECT_TRUE(Files::exists(folder + "/slot.save"));
}

TEST_F(SaveTest, StaysInItsFolder) {
    const auto save = bound("../....//x", "../..");
    save->data.set("a", 1);
    save->flush();
    EXPECT_EQ(Files::list(folder), std::vector<std::string>{"x.save"});
    EXPECT_EQ(FlxSave::validate("a ~%b;c"), "a-b-c");
}
}
