// The options page "Graphics". A character shows what anti-aliasing does.
#pragma once

#include "options/BaseOptionsMenu.h"

class Character;

class GraphicsSettingsSubState final : public BaseOptionsMenu {
public:
    static const Class& classTable();
    void init();

    int antialiasingOption = 0; // the index of the row for anti-aliasing
    Ref<Character> boyfriend;

    void create() override;
    void changeSelection(int change = 0) override;
    void onChangeAntiAliasing();
    void onChangeFramerate();
};
