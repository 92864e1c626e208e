// The options page "Gameplay".
#pragma once

#include "options/BaseOptionsMenu.h"

class GameplaySettingsSubState final : public BaseOptionsMenu {
public:
    static const Class& classTable();
    void init();

    // Both handlers read the stored setting, so the row must write it first.
    void onChangeAutoPause();
    void onChangeHitsoundVolume();
};
