// Runs other programs, by name or path and with a list of arguments, never through a shell. Thread-safe.
#pragma once

#include <string>
#include <vector>

struct ProcessResult {
    int exitCode = 0;   // 127 when the program is missing, 128 + signal when it was killed
    std::string output; // the program's standard output
};

// Both wait until the program ends. run() returns the exit code.
int run(const std::string& program, const std::vector<std::string>& arguments);
ProcessResult runAndRead(const std::string& program, const std::vector<std::string>& arguments);
// Opens a file, folder or web address with the desktop's program for it, which may stay open after the game
// ends.
void openOnDesktop(const std::string& place);
// The path of a program in the system's search path, "" when it isn't installed.
std::string findProgram(const std::string& name);
