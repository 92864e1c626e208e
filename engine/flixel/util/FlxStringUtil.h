// Formats times and sizes for people to read.
#pragma once

#include <string>

class Class;

struct FlxStringUtil {
    static const Class& classTable();

    // "m:ss", with `showMS` also hundredths of a second: "m:ss.hh". Minutes never become hours.
    static std::string formatTime(double seconds, bool showMS = false);
    // For example "1.5MB".
    static std::string formatBytes(double bytes, int precision = 2);
};
