// The songs that the menus hide until they have been played once.
#pragma once

#include <string>

struct HiddenSong {
    const char* id; // the name of its folder and files
    const char* title;
    const char* flag; // the field of the save slot that is true after the song was played

    bool is(const std::string& song) const { return song == id || song == title; }
};

inline constexpr HiddenSong hiddenSongs[] = {{"dezozuv-edoda", "Dezozuv Edoda", "beatFestiveSong"},
                                             {"rirazod-azari", "Rirazod Azari", "beatYaoiSong"}};
