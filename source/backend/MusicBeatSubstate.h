// The base of all sub-screens: each follows the song's clock on its own.
#pragma once

#include "backend/BeatCounting.h"

class MusicBeatSubstate : public BeatCounting<FlxSubState> {
public:
    static const Class& classTable();
    void openSubState(Ref<FlxSubState> subState) override;
    void close() override;
    void update(double elapsed) override;

    // For scripts.
    double lastBeat = 0, lastStep = 0;
};
