#include "states/SongMetadata.h"

#include "backend/Mods.h"

const Class& SongMetadata::classTable() {
    using Me = SongMetadata;
    static const Class& table = define<Me, Object>("states.SongMetadata")
                                    .constructor<std::string, int, std::string, int>()
                                    .field("songName", &Me::songName)
                                    .field("week", &Me::week)
                                    .field("songCharacter", &Me::songCharacter)
                                    .field("color", &Me::color)
                                    .field("folder", &Me::folder)
                                    .field("lastDifficulty", &Me::lastDifficulty);
    return table;
}

void SongMetadata::init(const std::string& song, int week, const std::string& songCharacter, int color) {
    songName = song;
    this->week = week;
    this->songCharacter = songCharacter;
    this->color = color;
    folder = Mods::currentModDirectory;
}
