// Plays scenarios side by side, each in a process of its own, and tells how they went.
#pragma once

#include <sys/types.h>

#include <chrono>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

struct Options {
    std::filesystem::path root; // the game's folder; empty: a fresh copy of the one beside this program
    std::vector<std::filesystem::path> tweaks;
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

    // The program's exit code.
    int play();

    // With this as first argument the program is the process of one scenario. Behind it stand the scenario's
    // name and path, the file for its report, the file descriptor that it prints to, the seed, and the
    // window's width and height.
    static constexpr const char* playOption = "--play";

private:
    struct Run {
        std::string file;
        std::filesystem::path folder; // its log, its report, its save slots and, when copied, the game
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
