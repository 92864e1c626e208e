// The menu over a paused song.
#pragma once

#include "backend/MusicBeatSubstate.h"

class Alphabet;
class FlxSound;
class FlxText;

class PauseSubState final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    void init();

    // Music in place of the player's choice; only scripts set it.
    static std::optional<std::string> songName;
    static void restartSong(bool noTrans = false);
    static void exitToMenu();

    Ref<FlxTypedGroup> grpMenuShit; // the rows
    List<std::string> menuItems;
    List<std::string> menuItemsOG{"Resume", "Restart Song", "Options", "Exit to menu"};
    List<Value> difficultyChoices; // for scripts
    int curSelected = 0;
    Ref<FlxSound> pauseMusic;
    Ref<FlxText> practiceText;
    List<std::string> texts; // credits and deaths
    Record data{nullptr};    // the song's metadata
    // The time to go to, in milliseconds, and the row where it is chosen.
    double curTime = 0;
    Ref<FlxText> skipTimeText;
    Ref<Alphabet> skipTimeTracker;
    double holdTime = 0;      // seconds
    double cantUnpause = 0.1; // seconds for which a gamepad's accept doesn't count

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
