#include "openfl/utils/Assets.h"
#include "core/Files.h"
#include "core/core.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace {
TEST(Assets, HoldsWhatWasShipped) {
    std::string folder = testing::TempDir() + "assets-XXXXXX";
    folder = std::string(mkdtemp(folder.data())) + "/";
    Files::createFolder(folder + "manifest");
    Files::write(folder + "manifest/default.json",
                 R"([{"id": "a.txt", "type": "TEXT"}, {"id": "b.ogg", "type": "SOUND"}])");
    Files::write(folder + "a.txt", "text");
    Files::write(folder + "late.txt", "text");
    Assets::load(folder);
    EXPECT_EQ(Assets::getText("a.txt"), "text");
    EXPECT_TRUE(Assets::exists("b.ogg"));
    EXPECT_TRUE(Assets::exists("b.ogg", "MUSIC"));
    EXPECT_FALSE(Assets::exists("b.ogg", "TEXT"));
    EXPECT_EQ(Value(Assets::list("SOUND")).toText(), "[b.ogg]");
    EXPECT_FALSE(Assets::getBitmapData("a.txt"));
    try {
        Assets::getText("late.txt");
        FAIL();
    } catch (const Error& error) {
        EXPECT_EQ(error.message(), "There is no TEXT asset with an ID of \"late.txt\"");
    }
    std::filesystem::remove_all(folder);
    Assets::load(folder);
    EXPECT_FALSE(Assets::exists("a.txt"));
}
}
