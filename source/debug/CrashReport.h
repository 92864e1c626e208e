// Writes down what ended the program, in a file below "crash/".
#pragma once

#include <exception>
#include <string>

struct CrashReport {
    // The places in our own code that led to the error, innermost first, and its text.
    static std::string describe(const std::exception* error, const std::string& text);
    // Returns the path.
    static std::string write(const std::string& report);
    // Also reports what the system ends the program for, such as a bad memory access.
    static void watchSignals();
};
