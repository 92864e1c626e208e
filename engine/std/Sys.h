// The program and the system it runs on. Scripts only see the time, the working folder and the system's name.
#pragma once

#include <string>

class Class;

struct Sys {
    static const Class& classTable();

    static double time();        // seconds since 1970
    static std::string getCwd(); // ends in "/"
    static std::string systemName() { return "Linux"; }

    [[noreturn]] static void exit(int code);
    static std::string programPath();
    static void sleep(double seconds);
};
