#include "ApplicationMain.h"
#include "core/Clock.h"
#include "core/Error.h"
#include "core/Files.h"
#include "debug/CrashReport.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "lime/app/Application.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <unistd.h>

namespace {
// Fails in a function of its own, which the crash report must name.
class FailingScreen final : public FlxState {
public:
    void update(double) override { throw Error("The pond is empty"); }
};

class Crash : public testing::Test {
protected:
    void SetUp() override {
        GTEST_FLAG_SET(death_test_style, "threadsafe");
        std::filesystem::remove_all(folder);
        std::filesystem::create_directory(folder);
    }
    // Returns the text of the only crash report.
    std::string report() const {
        const std::string crashes = (folder / "crash").string();
        const std::vector<std::string> files = Files::list(crashes);
        EXPECT_EQ(files.size(), 1u);
        return files.empty() ? "" : Files::read(crashes + "/" + files[0]);
    }
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "crash test";
};

TEST_F(Crash, AnUncaughtErrorLeavesAFile) {
    const auto play = [&] {
        std::filesystem::current_path(folder);
        setenv("XDG_DATA_HOME", folder.c_str(), true);
        Clock::makeVirtual();
        ApplicationMain::create({.title = "crash", .hidden = true});
        FlxG::switchState(new FailingScreen);
        Application::guard([] { FlxG::game->frame(0.1); });
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(1), "Error!: .*");
    const std::string text = report();
    EXPECT_NE(text.find("update in tests/unit/CrashTest.cpp (line "), text.npos) << text;
    // function names are shortened to fit into a message box
    EXPECT_NE(text.find("\nApplication::guard in "), text.npos) << text;
    EXPECT_TRUE(text.ends_with(")\n\nUncaught Error: The pond is empty\n")) << text;
}

TEST_F(Crash, SoDoesABadMemoryAccess) {
    const auto play = [&] {
        std::filesystem::current_path(folder);
        CrashReport::watchSignals();
        std::raise(SIGSEGV);
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(1), "");
    const std::string text = report();
    EXPECT_NE(text.find(" in tests/unit/CrashTest.cpp (line "), text.npos) << text;
    EXPECT_TRUE(text.ends_with(")\n\nUncaught Error: Bad memory access\n")) << text;
}
}
