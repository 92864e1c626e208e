#include "HiddenWindow.h"
#include "core/Background.h"
#include "core/Files.h"
#include "lime/ui/FileDialog.h"
#include "lime/ui/NativeDialog.h"
#include "openfl/events/Event.h"
#include "openfl/net/FileFilter.h"
#include "openfl/net/FileReference.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include <poll.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
// Replaces the dialog program by a script that writes down its arguments and gives prepared answers.
class DialogTest : public testing::Test {
protected:
    DialogTest() {
        std::string pattern = testing::TempDir() + "dialog-XXXXXX";
        folder = mkdtemp(pattern.data());
        folder += '/';
        for (const char* type : {"select", "cancel", "ioError", "complete"})
            file->addEventListener(type, [this](const Ref<Event>& event) { events += event->type + " "; });
        path = getenv("PATH");
    }
    ~DialogTest() override {
        setenv("PATH", path.c_str(), 1);
        std::filesystem::remove_all(folder);
    }
    void provideProgram(const std::string& answer, const std::string& name = "zenity") {
        const std::string program = folder + name;
        Files::write(program, "#!/bin/sh\nprintf '%s\\n' \"$@\" >> '" + folder + "arguments'\n" + answer);
        std::filesystem::permissions(program, std::filesystem::perms::owner_all);
        setenv("PATH", (folder + ":" + path).c_str(), 1);
        unsetenv("XDG_CURRENT_DESKTOP");
    }
    void wait() {
        EXPECT_EQ(events, "");
        for (int i = 0; i < 1000 && events.empty(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            takeResults();
        }
    }

    std::string folder, path, events;
    const Ref<FileReference> file = make<FileReference>();
};

TEST_F(DialogTest, OpensAFile) {
    // The program must run with UTF-8. Otherwise file names may lose letters.
    provideProgram("test \"$CHARSET\" = UTF-8 && echo '/some where/a song.json'");
    EXPECT_TRUE(file->browse({make<FileFilter>("Charts", "*.json;*.txt")}));
    EXPECT_FALSE(make<FileReference>()->browse());
    wait();
    EXPECT_EQ(events, "select ");
    EXPECT_EQ(file->name, "a song.json");
    EXPECT_EQ(file->__path, "/some where/a song.json");
    const std::string arguments = Files::read(folder + "arguments");
    EXPECT_NE(arguments.find("--file-filter=*.json *.JSON *.txt *.TXT\n"), std::string::npos) << arguments;
    EXPECT_NE(arguments.find("--filename=" + std::filesystem::current_path().string() + "/\n"),
              std::string::npos);
}

TEST_F(DialogTest, NamesTheFilterOnKde) {
    provideProgram("exit 1", "kdialog");
    setenv("XDG_CURRENT_DESKTOP", "KDE", 1);
    EXPECT_TRUE(file->browse({make<FileFilter>("Charts", "*.json;*.txt")}));
    wait();
    const std::string arguments = Files::read(folder + "arguments");
    EXPECT_NE(arguments.find(" (*.json *.JSON *.txt *.TXT)\n"), std::string::npos) << arguments;
}

TEST_F(DialogTest, SavesWithAnExtensionAndAsksBeforeItOverwrites) {
    Files::write(folder + "taken.json", "old");
    // The script first answers "taken", then "no" to the question whether to replace taken.json, then "free".
    provideProgram("case \"$*\" in *--question*) touch '" + folder + "asked'; exit 1;; esac\n" + "test -e '" +
                   folder + "asked' && echo '" + folder + "free' || echo '" + folder + "taken'");
    EXPECT_TRUE(file->save("{\"a\": \"ü\"}", "song.json"));
    wait();
    EXPECT_EQ(events, "select complete ");
    EXPECT_EQ(Files::read(folder + "taken.json"), "old");
    EXPECT_EQ(Files::read(folder + "free.json"), "{\"a\": \"ü\"}");
    EXPECT_EQ(file->size, 11);
}

TEST_F(DialogTest, SavesUnderTheVeryNameThatWasChosen) {
    Files::write(folder + "Song v1.2.json", "old");
    provideProgram("echo '" + folder + "song v1.2'");
    EXPECT_TRUE(file->save("new", folder + "gone/song.json"));
    wait();
    EXPECT_EQ(Files::read(folder + "Song v1.2.json"), "old");
    EXPECT_EQ(Files::read(folder + "song v1.2.json"), "new");
    EXPECT_NE(Files::read(folder + "arguments").find("--filename=" + folder + "song.json\n"),
              std::string::npos)
        << "the dialog starts in the nearest folder that exists";
}

TEST_F(DialogTest, ReportsWhatGoesWrong) {
    provideProgram("exit 1");
    EXPECT_TRUE(file->browse());
    wait();
    EXPECT_EQ(std::exchange(events, ""), "cancel ");

    provideProgram("echo /proc/nowhere/file.txt");
    EXPECT_TRUE(file->save("text", "file.txt"));
    wait();
    EXPECT_EQ(std::exchange(events, ""), "ioError ");

    setenv("PATH", "/nowhere", 1);
    EXPECT_TRUE(file->browse());
    wait();
    EXPECT_EQ(events, "ioError ");
}

TEST_F(DialogTest, IsSeenThoughTheGameFillsTheScreen) {
    const Ref<Window> window = hiddenWindow();
    const auto fillsScreen = [&] {
        return (SDL_GetWindowFlags(window->handle()) & SDL_WINDOW_FULLSCREEN) != 0;
    };
    provideProgram("exit 1");
    for (const bool isFilled : {true, false}) {
        window->set_fullscreen(isFilled);
        SDL_SetWindowFullscreen(window->handle(), isFilled ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
        EXPECT_TRUE(file->browse());
        EXPECT_FALSE(fillsScreen());
        EXPECT_EQ(window->fullscreen(), isFilled)
            << "the player's setting stays, because it may be saved while a dialog is open";
        wait();
        EXPECT_EQ(fillsScreen(), isFilled);
        events.clear();
    }
}

TEST_F(DialogTest, EndsWithTheGame) {
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    provideProgram("echo >/proc/self/fd/" + std::to_string(ends[1]) + "; exec sleep 60");
    const pid_t game = fork();
    if (game == 0) {
        NativeDialog().show();
        _exit(0);
    }
    close(ends[1]);
    char letter;
    EXPECT_EQ(read(ends[0], &letter, 1), 1); // the dialog program runs
    kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    pollfd dialog = {ends[0], 0, 0}; // reports a hang-up when the dialog program has ended
    EXPECT_EQ(poll(&dialog, 1, 10000), 1);
    close(ends[0]);
}
}
