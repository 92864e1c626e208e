// A song's "metadata.json": its title card, credits and game-over videos.
#pragma once

#include "core/core.h"

class Metadata {
public:
    static const Class& classTable();
    // Returns null if the song has no readable file.
    static Record get(const std::string& song);
};
