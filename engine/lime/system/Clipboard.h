// The text on the system's clipboard.
#pragma once

#include <string>

class Class;

struct Clipboard {
    static const Class& classTable();

    static std::string text(); // "" when there is none
    static void set_text(const std::string& text);
};
