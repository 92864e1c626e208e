// The first screen. It loads the save slot, the settings and the mods, which all other screens need. Then it
// plays the intro and waits for a key.
#pragma once

#include "backend/MusicBeatState.h"

class FlxSprite;

class TitleState final : public MusicBeatState {
public:
    static const Class& classTable();
    static bool initialized; // the intro has started once
    static bool prompted;    // the player was told of a new version
    static std::string updateVersion;
    static bool closedState; // the player has entered the main menu

    // `credGroup` contains `blackScreen` and the intro's rows of text, `textGroup` only the rows.
    Ref<FlxTypedGroup> credGroup = make<FlxTypedGroup>(), textGroup = make<FlxTypedGroup>();
    Ref<FlxSprite> blackScreen, ngSpr, logoBl;
    Record titleJSON{nullptr};
    // The text that asks for a key fades back and forth between these colours and alphas.
    List<int> titleTextColors{int(0xFF33FFFF), int(0xFF3333CC)};
    List<double> titleTextAlphas{1, 0.64};
    List<std::string> curWacky{nullptr}; // the random line of this intro, split at "--"
    bool mustUpdate = false;
    bool canContinue = true; // false once onData() has opened OutdatedState
    Ref<FlxSprite> titleText;
    FlxPoint enterPosition{this, 100, 576};
    double musicBPM = 102;
    bool transitioning = false; // the main menu is about to open
    bool newTitle = false;      // `titleText` has the pictures that can change colour
    double titleTimer = 0;
    int sickBeats = 0;
    bool skippedIntro = false;

    void create() override;
    void update(double elapsed) override;
    void beatHit() override;
    void startIntro();
    void loadJsonData();
    List<List<std::string>> getIntroTextShit();
    void createCoolText(const List<std::string>& texts, double offset = 0);
    void addMoreText(const std::string& text, double offset = 0);
    void deleteCoolText();
    void skipIntro();

    // Called with the content of the version file.
    void onData(const std::string& text);
    void onError(const std::string& message);

private:
    static void fetchVersion();
    void takeVersion();
    void createTitleText();
    void chooseFirstView();
    void pulseTitleText();
    void enterMenu();
    void addRow(const std::string& text, int row, double offset);

    Ref<FlxSprite> band_; // dances on the background
};
