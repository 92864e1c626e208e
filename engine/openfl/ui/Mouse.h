// The shape of the mouse pointer.
#pragma once

#include "core/core.h"

class Mouse {
public:
    static const Class& classTable();
    // "arrow", "button" or "ibeam"; others look like "arrow".
    static const std::string& cursor();
    static void set_cursor(const std::string& cursor);
};
