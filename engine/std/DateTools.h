// Formats dates as text.
#pragma once

#include "core/Object.h"

class Date;

struct DateTools {
    static const Class& classTable();

    // The pattern is that of C's strftime(), such as "%Y-%m-%d_%H-%M-%S".
    static std::string format(const Ref<Date>& date, const std::string& pattern);
};
