// What a scenario's process tells the runner, through a file that outlives a crash.
#pragma once

#include <cstdio>
#include <string>
#include <vector>

struct Report {
    int passed = 0;
    std::vector<std::string> failures;
    bool hasError = false;   // the scenario broke off
    bool isComplete = false; // it came to an end of its own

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
// Writes the way to it into the log, whose end the runner shows.
void logStack(const Error& error);
