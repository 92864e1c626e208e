// The options page "Visuals". Receptors and splashes come into the picture while their look is being chosen.
#pragma once

#include "options/BaseOptionsMenu.h"

class NoteSplash;
class StrumNote;

class VisualsSettingsSubState final : public BaseOptionsMenu {
public:
    static const Class& classTable();
    void init();

    int noteOptionID = -1;              // the row of the note skins, if there are any
    Ref<FlxTypedGroup> notes, splashes; // one a lane
    double noteY = 90;                  // where they are shown
    bool notesShown = false;
    bool changedMusic = false; // a pause track plays, to be heard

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
    // Where the list of a skin folder names some. Returns the row.
    int addSkinRow(const char* name, const char* description, const char* variable, const char* folder,
                   const Function<void()>& onChange);
    void createPreview();
    void slideNotes(bool isShown);
    void readSkinsAhead();
};
