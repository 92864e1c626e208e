// What the warnings before the title have in common: a text on black, and the way back.
#pragma once

#include "backend/MusicBeatState.h"

class FlxText;
class SaveVariables;

class WarningScreen : public MusicBeatState {
public:
    Ref<FlxText> warnText;

protected:
    void show(const char* text);
    // The player agrees: turns a setting off for good.
    void accept(bool SaveVariables::*setting);
    // The player goes on as he is.
    void ignore();
};
