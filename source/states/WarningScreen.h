// The base of the warnings before the title screen: a text on a dark background.
#pragma once

#include "backend/MusicBeatState.h"

class FlxText;
class SaveVariables;

class WarningScreen : public MusicBeatState {
public:
    Ref<FlxText> warnText;

protected:
    void show(const char* text);
    // Turns the setting off, saves it and opens the title screen.
    void accept(bool SaveVariables::*setting);
    // Opens the title screen without changing a setting.
    void ignore();
};
