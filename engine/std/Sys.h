// The time, the working folder and the system's name.
#pragma once

#include <string>

class Class;

struct Sys {
    static const Class& classTable();

    static double time();        // seconds since 1970
    static std::string getCwd(); // ends in "/"
    static std::string systemName() { return "Linux"; }
};
