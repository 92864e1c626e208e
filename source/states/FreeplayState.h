// The free play menu. It lists the songs of one week at a time, to play or to listen to.
#pragma once

#include "backend/MusicBeatState.h"

class Alphabet;
class FlxSound;
class FlxSprite;
class FlxText;
class FlxTween;
class HealthIcon;
class MusicPlayer;
class SongMetadata;
class WeekData;

class FreeplayState final : public MusicBeatState {
public:
    static const Class& classTable();
    FreeplayState();
    static int curSelected;
    static int curWeek; // index into `loadedWeeks`
    static void destroyFreeplayVocals();

    List<Ref<SongMetadata>> songs;
    Value curTweakNum; // the name of the mod that the week belongs to
    double lerpSelected = 0;
    int curDifficulty = 1; // of the selected song
    int lerpScore = 0, intendedScore = 0;
    double lerpRating = 0, intendedRating = 0; // 0 to 1
    Ref<FlxTypedGroup> grpSongs;
    bool curPlaying = false;
    List<Ref<HealthIcon>> iconArray;
    List<Ref<WeekData>> loadedWeeks;
    Ref<FlxSprite> bg, weekBG, missingTextBG, bottomBG, scoreBG, arrowL, arrowR;
    int intendedColor = 0;
    Ref<FlxText> missingText, bottomText, weekText, scoreText, diffText, selector;
    std::string bottomString;
    Ref<MusicPlayer> player;
    int instPlaying = -1; // index of the song that was loaded to listen to; -1: none
    double holdTime = 0;  // seconds for which up or down has been held
    bool stopMusicPlay = false;

    void init();
    void create() override;
    void update(double elapsed) override;
    void closeSubState() override;
    void destroy() override;

    void loadWeekSongs(const Ref<WeekData>& week, bool resetSelection = true);
    void addSong(const std::string& song, int week, const std::string& character, int color);
    void changeSelection(int change = 0, bool playSound = true, bool quiet = false);
    void changeWeek(int change = 0);
    void positionHighscore();
    void updateTexts(double elapsed = 0);
    void startSong();
    // Returns the `vocals_file` in a character's file. Null if there is none.
    std::optional<std::string> getVocalFromCharacter(const std::string& character);

private:
    Ref<FlxSprite> addBar(double x, double y, double width, double height);
    Ref<FlxText> addText(double x, double y, double width, const std::string& text, int size);
    Ref<FlxSprite> addArrow(bool isRight);
    void createTexts();
    void showModName();
    void clearRows();
    void addRow(int index);
    void showRows(bool isShown);
    void hideForSubstate();

    Ref<SongMetadata> selected() const { return songs[curSelected]; }
    void showScore(double elapsed);
    void takeListKeys(double elapsed);
    void takeModKeys(int step);
    void turnPage(const Ref<FlxSprite>& arrow, int change);
    bool goBack();
    void takeActionKeys();

    // Loads the chart of the selected song. Throws if that fails.
    void loadChart();
    void showError(const std::string& message);
    void listen();
    void readTracks(std::function<void()> done);
    void startListening();
    std::string voicePostfix(const std::string& singer, const char* standard);
    Ref<FlxSound> loadVoice(const std::string& singer, const char* defaultPostfix, bool mayBeCommon);
};
