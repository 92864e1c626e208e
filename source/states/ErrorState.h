// Says why a screen can't be shown, and waits for the player.
#pragma once

#include "backend/MusicBeatState.h"

class FlxText;

class ErrorState final : public MusicBeatState {
public:
    static const Class& classTable();
    void init(const std::string& error, Function<void()> accept = nullptr, Function<void()> back = nullptr);

    Function<void()> acceptCallback, backCallback;
    std::string errorMsg;
    double errorSine = 0; // where the blinking is, in degrees
    Ref<FlxText> errorText;

    void create() override;
    void update(double elapsed) override;
};
