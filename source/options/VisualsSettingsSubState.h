// The options page "Visuals". It shows receptors and splashes while the player chooses their skins.
#pragma once

#include "options/BaseOptionsMenu.h"

class NoteSplash;
class StrumNote;

class VisualsSettingsSubState final : public BaseOptionsMenu {
public:
    static const Class& classTable();
    void init();

    int noteOptionID = -1;              // the index of the row for note skins; -1 if there are none
    Ref<FlxTypedGroup> notes, splashes; // one for each lane
    double noteY = 90;                  // the receptors' y position while they are shown
    bool notesShown = false;
    bool changedMusic = false; // the selected pause music is playing as a sample

    void create() override;
    void changeSelection(int change = 0) override;
    void update(double elapsed) override;
    void destroy() override;

    void changeNoteSkin(const Ref<StrumNote>& note);
    void onChangeNoteSkin();
    void onChangeSplashSkin();
    void playNoteSplashes();
    void onChangePauseMusic();
    void onChangeFPSCounter();

private:
    // Adds a row for the skins that are listed in "images/" + folder, and returns its index. Returns -1 if
    // there are none.
    int addSkinRow(const char* name, const char* description, const char* variable, const char* folder,
                   const Function<void()>& onChange);
    void createPreview();
    void slideNotes(bool isShown);
    void readSkinsAhead();
};
