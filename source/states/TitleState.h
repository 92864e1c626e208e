// The first screen. It also does the work that all others rely on: save slot, settings, mods.
#pragma once

#include "backend/MusicBeatState.h"

class TitleState final : public MusicBeatState {
public:
    static const Class& classTable();
    static inline bool initialized = false; // the intro has begun once
    void create() override;
};
