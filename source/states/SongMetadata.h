// A row of the list of songs.
#pragma once

#include "core/core.h"

class SongMetadata final : public Object {
public:
    static const Class& classTable();
    void init(const std::string& song, int week, const std::string& songCharacter, int color);

    std::string songName;
    int week = 0; // index of its mod
    std::string songCharacter;
    int color = int(0xFF9271FD); // the background's while it is selected
    std::string folder;          // of its mod
    std::optional<std::string> lastDifficulty;
};
