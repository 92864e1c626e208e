// The main menu. It shows the selected mod (called "tweak") and leads to all other menus.
#pragma once

#include "backend/MusicBeatState.h"

class FlxMouseEventManager;
class FlxSprite;
class FlxText;
struct HiddenSong;

class MainMenuState final : public MusicBeatState {
public:
    static const Class& classTable();
    // Index into TweakFolders::list; -1 before the first visit. Any index outside the list means that no mod
    // is selected.
    static int curTweakSelected;
    static std::string curTweakName;
    static Map weekCompleted; // true for completed weeks, by name

    int curBtnSelected = 0; // the entry that was highlighted last
    bool logoInfoIsNull = false;
    List<std::string> secretSong{"BRISK", "QUEX"};
    std::string allowedKeys = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    std::string secretSongBuffer; // the keys that were typed last
    Ref<FlxMouseEventManager> mouseManager, mouseArrowManager;
    Ref<FlxTypedGroup> optionsGrp; // the buttons, in the order of `options`
    Ref<FlxText> underboxTxt, underboxTxt2;
    Ref<FlxSprite> quil, arrowL, arrowR;
    Ref<FlxSprite> logo;
    Record logoInfo{nullptr};
    List<std::string> options{"freeplay", "credits", "options", "play"};
    List<std::string> songsList;
    Ref<FlxSprite> black;
    bool selectedSomethin = false; // an entry was chosen; ignore the mouse, UP, DOWN, debug_1 and typed codes

    void init();
    void create() override;
    void update(double elapsed) override;
    void beatHit() override;

    void changeTweak(int step);
    // Starts the mod's story: the songs in "data/list.txt".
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
    void highlight(int entry); // -1: none
    void showArrow(const Ref<FlxSprite>& arrow, bool isHovered);
    // Selects the first mod that has a story, or else the first mod.
    void chooseFirstTweak();
    void readTweak();
    void showLogo();
    // Writes the mod's name on the sail in the background picture if the mod has no logo.
    void showName();

    void takeKeys();
    void takeTypedCodes();
    void startHiddenSong(const HiddenSong& song);
    // Lets the button flicker, and then calls enter().
    void choose(int entry);
    void enter(int entry);
    // Switches to another screen. From then on, input is ignored.
    void leaveFor(const Ref<FlxState>& screen);
    // Accepts input again after a song couldn't be started.
    void cancelLeaving();
    void setLeaving(bool isLeaving);

    int highlighted_ = -1; // the entry that ACCEPT chooses; -1: none, and ACCEPT starts the story
    Ref<FlxText> name_;
    bool isLeaving_ = false;
};
