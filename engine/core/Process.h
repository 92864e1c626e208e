// Running other programs: by name or path, with a list of arguments, never through a shell. Any thread may do
// it.
#pragma once

#include <string>
#include <vector>

struct ProcessResult {
    int exitCode = 0;   // 127 when the program is missing, 128 + signal when it was killed
    std::string output; // what it wrote to standard output, when asked for
};

// Waits for its end.
int run(const std::string& program, const std::vector<std::string>& arguments);
ProcessResult runAndRead(const std::string& program, const std::vector<std::string>& arguments);
// With the program that the desktop has for it, which may stay open for longer than the game.
void openOnDesktop(const std::string& place);
// Where a program lies in the system's search path, "" when there is none.
std::string findProgram(const std::string& name);
