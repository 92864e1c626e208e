// The fade between screens: a black area that moves down over the old screen, or off the new one.
#pragma once

#include "backend/MusicBeatSubstate.h"

class FlxSprite;

class CustomFadeTransition final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    void init(double duration, bool isTransIn);

    bool isTransIn = false; // true: uncovers the new screen; false: covers the old one
    double duration = 0;    // seconds, at zoom 1; uncovering takes about a quarter longer
    Ref<FlxSprite> transBlack, transGradient;
    // Called once, when the next fade has ended.
    static Function<void()> finishCallback;

    void create() override;
    void update(double elapsed) override;
    void close() override;

private:
    double zoom() const;
};
