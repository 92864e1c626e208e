// The text that was copied last, in any program.
#pragma once

#include <string>

class Class;

struct Clipboard {
    static const Class& classTable();

    static std::string text(); // "" when there is none
    static void set_text(const std::string& text);
};
