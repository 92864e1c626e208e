// Dates as texts.
#pragma once

#include "core/Object.h"

class Date;

struct DateTools {
    static const Class& classTable();

    // With the fields of C's strftime: "%Y-%m-%d_%H-%M-%S".
    static std::string format(const Ref<Date>& date, const std::string& pattern);
};
