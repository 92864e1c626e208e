// A song in the free play menu. Not to be confused with Metadata, which reads a song's "metadata.json".
#pragma once

#include "core/core.h"

class SongMetadata final : public Object {
public:
    static const Class& classTable();
    void init(const std::string& song, int week, const std::string& songCharacter, int color);

    std::string songName;
    int week = 0; // index into WeekData::weeksList
    std::string songCharacter;
    int color = int(0xFF9271FD); // colour of the background while the song is selected
    std::string folder;          // folder of the song's mod
    std::optional<std::string> lastDifficulty;
};
