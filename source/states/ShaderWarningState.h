// Warns that the graphics card can't run the game's shaders.
#pragma once

#include "states/WarningScreen.h"

class ShaderWarningState final : public WarningScreen {
public:
    static const Class& classTable();
    static inline bool leftState = false; // the player has answered since the game was started
    void create() override;
    void update(double elapsed) override;
};
