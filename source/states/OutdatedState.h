// Tells that there is a new version, once a run.
#pragma once

#include "backend/MusicBeatState.h"

class FlxText;

class OutdatedState final : public MusicBeatState {
public:
    static const Class& classTable();
    static inline bool leftState = false; // answered with "back"

    Ref<FlxText> warnText;
    std::string updateV; // the new version

    void create() override;
    void update(double elapsed) override;

private:
    void skip();
    double deafTime_ = 0.5; // seconds in which a key may still be meant for the title
};
