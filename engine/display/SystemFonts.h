// The fonts of the machine, for scripts that the game's own don't cover.
#pragma once

#include <string>

struct SystemFonts {
    struct File {
        std::string path; // empty: none
        int index = 0;    // one file may hold several fonts
    };
    // The best one, preferably without serifs, that has the letter.
    static File with(char32_t code);
};
