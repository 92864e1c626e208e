// The pause menu. While a chart is being tested, it has more rows, such as "Skip Time" and "Toggle Botplay".
#pragma once

#include "backend/MusicBeatSubstate.h"

class Alphabet;
class FlxSound;
class FlxText;

class PauseSubState final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    void init();

    // Replaces the music that the player has chosen for the pause menu. Only scripts set this.
    static std::optional<std::string> songName;
    static void restartSong(bool noTrans = false);
    static void exitToMenu();

    Ref<FlxTypedGroup> grpMenuShit; // rows of the menu
    List<std::string> menuItems;
    List<std::string> menuItemsOG{"Resume", "Restart Song", "Options", "Exit to menu"};
    List<Value> difficultyChoices; // not used by the game, only by scripts
    int curSelected = 0;
    Ref<FlxSound> pauseMusic;
    Ref<FlxText> practiceText;
    List<std::string> texts; // lines with the credits and the number of deaths
    Record data{nullptr};    // the song's metadata
    // For "Skip Time": the chosen time in milliseconds, its label and the row of the menu.
    double curTime = 0;
    Ref<FlxText> skipTimeText;
    Ref<Alphabet> skipTimeTracker;
    double holdTime = 0;      // seconds for which left or right has been held
    double cantUnpause = 0.1; // seconds for which the gamepad's "accept" is ignored

    void regenMenu();
    void changeSelection(int change = 0);
    std::optional<std::string> getPauseSong() const;
    void updateSkipTextStuff();
    void updateSkipTimeText();

    void create() override;
    void update(double elapsed) override;
    void destroy() override;

private:
    void startMusic();
    void addLabels();
    void listCredits();
    void addCredits();
    void chooseTime(double elapsed);
    void skipTime();
    void accept();
    void openOptions();
};
