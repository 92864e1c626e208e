// Warns of flashing lights before the title screen, until the settings have been saved for the first time.
#pragma once

#include "states/WarningScreen.h"

class FlashingState final : public WarningScreen {
public:
    static const Class& classTable();
    static inline bool leftState = false; // the player has answered since the game was started
    void create() override;
    void update(double elapsed) override;
};
