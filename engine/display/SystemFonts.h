// Finds fonts of the system for letters that the game's own fonts don't have.
#pragma once

#include <string>

struct SystemFonts {
    struct File {
        std::string path; // empty when there is none
        int index = 0;    // one file may hold several fonts
    };
    // The best font that has the letter, preferably sans-serif.
    static File with(char32_t code);
};
