// The results of a scenario. Its process writes them to a file, so that the runner can read them even after a
// crash.
#pragma once

#include <cstdio>
#include <string>
#include <vector>

struct Report {
    int passed = 0;
    std::vector<std::string> failures;
    bool hasError = false;   // the scenario ended early because of an error
    bool isComplete = false; // the game didn't crash or exit before the scenario ended

    static Report read(const std::string& file);
};

class ReportWriter {
public:
    explicit ReportWriter(const std::string& file);
    ~ReportWriter();
    ReportWriter(const ReportWriter&) = delete;
    ReportWriter& operator=(const ReportWriter&) = delete;

    void pass() { write('+', ""); }
    void fail(const std::string& text) { write('-', text); }
    void breakOff(const std::string& error) { write('!', error); }
    void end() { write('.', ""); }

private:
    void write(char mark, const std::string& text);
    std::FILE* file_;
};

class Error;
// Writes the error's call stack to the log. The runner prints the end of that log.
void logStack(const Error& error);
