// Warns that the graphics card can't cope with the game's shaders.
#pragma once

#include "states/WarningScreen.h"

class ShaderWarningState final : public WarningScreen {
public:
    static const Class& classTable();
    static inline bool leftState = false; // answered in this run
    void create() override;
    void update(double elapsed) override;
};
