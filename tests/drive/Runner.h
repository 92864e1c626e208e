// Plays several scenarios at the same time, each in its own process, and prints their results.
#pragma once

#include <sys/types.h>

#include <chrono>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

struct Options {
    // The game's folder. If no path is given, each scenario gets a copy of the folder game/ beside this
    // program.
    std::filesystem::path root;
    std::vector<std::filesystem::path> tweaks; // folders of mods, which are copied into the game's folder
    int seed = 1;
    int width = 1280, height = 720; // of the window
    std::vector<std::string> files;
};

class Runner {
public:
    explicit Runner(Options options);
    ~Runner();
    Runner(const Runner&) = delete;
    Runner& operator=(const Runner&) = delete;

    // Plays all scenarios and returns the program's exit code.
    int play();

    // With this as its first argument, the program plays a single scenario. The arguments that follow are the
    // scenario's name and path, the file for its report, the file descriptor that it prints to, the seed, and
    // the window's width and height.
    static constexpr const char* playOption = "--play";

private:
    struct Run {
        std::string file;
        std::filesystem::path folder; // for its log, report and save files, and its copy of the game
        std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
    };
    void start(const std::string& file);
    [[noreturn]] void becomePlayer(const Run& run, const std::filesystem::path& game) const;
    void finishOne();

    Options options_;
    std::filesystem::path folder_;
    std::map<pid_t, Run> running_;
    int started_ = 0, passed_ = 0, failed_ = 0;
};
