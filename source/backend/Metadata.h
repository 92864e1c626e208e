// A song's "metadata.json": its title card, credits and videos.
#pragma once

#include "core/core.h"

class Metadata {
public:
    static const Class& classTable();
    // Null for a song without a readable file.
    static Record get(const std::string& song);
};
