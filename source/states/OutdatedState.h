// Tells the player that there is a new version. Shown only once after each start of the game.
#pragma once

#include "backend/MusicBeatState.h"

class FlxText;

class OutdatedState final : public MusicBeatState {
public:
    static const Class& classTable();
    static inline bool leftState = false; // the player has skipped the update

    Ref<FlxText> warnText;
    std::string updateV; // the new version

    void create() override;
    void update(double elapsed) override;

private:
    void skip();
    // Seconds for which keys are ignored at first, because they may have been pressed for the title screen.
    double inputDelay_ = 0.5;
};
