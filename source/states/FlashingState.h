// Warns of flashing lights before the first song.
#pragma once

#include "states/WarningScreen.h"

class FlashingState final : public WarningScreen {
public:
    static const Class& classTable();
    static inline bool leftState = false; // answered in this run
    void create() override;
    void update(double elapsed) override;
};
