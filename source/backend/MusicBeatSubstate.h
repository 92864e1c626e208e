// The base of all substates. Each counts the beats of the song by itself.
#pragma once

#include "backend/BeatCounting.h"

class MusicBeatSubstate : public BeatCounting<FlxSubState> {
public:
    static const Class& classTable();
    void openSubState(Ref<FlxSubState> subState) override;
    void close() override;
    void update(double elapsed) override;

    // Only for scripts; the game doesn't use them.
    double lastBeat = 0, lastStep = 0;
};
