// Saves a report in the folder "crash/" when an error ends the program.
#pragma once

#include <exception>
#include <string>

struct CrashReport {
    // Returns the text of the error, preceded by the stack trace: only the game's own code, innermost first.
    static std::string describe(const std::exception* error, const std::string& text);
    // Saves a report in a new file, and returns the file's path.
    static std::string write(const std::string& report);
    // Installs signal handlers, so that a crash, such as a SIGSEGV, also saves a report.
    static void watchSignals();
};
