// The main menu: shows the chosen mod ("tweak") and leads to everything else.
#pragma once

#include "backend/MusicBeatState.h"

class FlxMouseEventManager;
class FlxSprite;
class FlxText;
struct HiddenSong;

class MainMenuState final : public MusicBeatState {
public:
    static const Class& classTable();
    static int curTweakSelected; // -1 until the first visit; outside the list it means no mod
    static std::string curTweakName;
    static Map weekCompleted; // true by week

    int curBtnSelected = 0; // the entry that was lit last
    bool logoInfoIsNull = false;
    List<std::string> secretSong{"BRISK", "QUEX"};
    std::string allowedKeys = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    std::string secretSongBuffer; // what was typed
    Ref<FlxMouseEventManager> mouseManager, mouseArrowManager;
    Ref<FlxTypedGroup> optionsGrp; // the buttons, in the order of `options`
    Ref<FlxText> underboxTxt, underboxTxt2;
    Ref<FlxSprite> quil, arrowL, arrowR;
    Ref<FlxSprite> logo;
    Record logoInfo{nullptr};
    List<std::string> options{"freeplay", "credits", "options", "play"};
    List<std::string> songsList;
    Ref<FlxSprite> black;
    bool selectedSomethin = false; // the mouse waits

    void init();
    void create() override;
    void update(double elapsed) override;
    void beatHit() override;

    void changeTweak(int step);
    // Plays the songs that the mod lists as a story.
    void loadSongsList();
    void loadSong();

    void onMouseOverOption(const Ref<FlxSprite>& button);
    void onMouseOutOption(const Ref<FlxSprite>& button);
    void onMouseDownOption(const Ref<FlxSprite>& button);
    void onMouseOverArrow(const Ref<FlxSprite>& arrow);
    void onMouseOutArrow(const Ref<FlxSprite>& arrow);
    void onMouseDownArrow(const Ref<FlxSprite>& arrow);

private:
    enum Entry { Freeplay, Credits, Options, Play };

    Ref<FlxSprite> addPicture(const std::string& image, double x = 0, double y = 0);
    Ref<FlxText> addTicker(const std::string& text, double delay);
    Ref<FlxSprite> addArrow(double x, double y, int step);
    void addButtons();
    void showButton(const Ref<FlxSprite>& button, bool isHovered);
    // By the keys or the mouse. -1: none.
    void light(int entry);
    void showArrow(const Ref<FlxSprite>& arrow, bool isHovered);
    // The first with something to play.
    void chooseFirstTweak();
    void readTweak();
    void showLogo();
    // On the sail of a mod without a logo.
    void showName();

    void takeKeys();
    void takeTypedCodes();
    void startHiddenSong(const HiddenSong& song);
    // The button flickers, then its entry is entered.
    void choose(int entry);
    void enter(int entry);
    // The first way out wins.
    void leaveFor(const Ref<FlxState>& screen);
    void stay();
    void setLeaving(bool isLeaving);

    int lit_ = -1; // ACCEPT takes it, or the story while there is none
    Ref<FlxText> name_;
    bool isLeaving_ = false;
};
