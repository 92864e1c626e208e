// Shows an error message in place of a screen that can't be opened, and waits for a key.
#pragma once

#include "backend/MusicBeatState.h"

class FlxText;

class ErrorState final : public MusicBeatState {
public:
    static const Class& classTable();
    void init(const std::string& error, Function<void()> accept = nullptr, Function<void()> back = nullptr);

    Function<void()> acceptCallback, backCallback;
    std::string errorMsg;
    double errorSine = 0; // phase of the blinking text, in degrees
    Ref<FlxText> errorText;

    void create() override;
    void update(double elapsed) override;
};
