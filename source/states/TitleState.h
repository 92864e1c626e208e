// The first screen. It does the work that all others rely on: save slot, settings, mods. Then it plays the
// intro and waits for the player.
#pragma once

#include "backend/MusicBeatState.h"

class FlxSprite;

class TitleState final : public MusicBeatState {
public:
    static const Class& classTable();
    static bool initialized; // the intro has begun once
    static bool prompted;    // the player was told of a new version
    static std::string updateVersion;
    static bool closedState; // the title has led to the main menu

    // Above all else until the intro ends: black, and the rows of text on it.
    Ref<FlxTypedGroup> credGroup = make<FlxTypedGroup>(), textGroup = make<FlxTypedGroup>();
    Ref<FlxSprite> blackScreen, ngSpr, logoBl;
    Record titleJSON{nullptr};
    // The text that waits for a key breathes between these.
    List<int> titleTextColors{int(0xFF33FFFF), int(0xFF3333CC)};
    List<double> titleTextAlphas{1, 0.64};
    List<std::string> curWacky{nullptr}; // the parts of the line that this start shows
    bool mustUpdate = false;
    bool canContinue = true; // no other screen has taken over in create()
    Ref<FlxSprite> titleText;
    FlxPoint enterPosition{this, 100, 576};
    double musicBPM = 102;
    bool transitioning = false; // to the main menu
    bool newTitle = false;      // the text has the pictures that breathe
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

    // The answer of the version file.
    void onData(const std::string& text);
    void onError(const std::string& message);

private:
    static void askForVersion();
    void takeVersion();
    void createTitleText();
    void chooseFirstView();
    void breathe();
    void enterMenu();
    void addRow(const std::string& text, int row, double offset);

    Ref<FlxSprite> band_; // dances on the background
};
