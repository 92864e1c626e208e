// Asks whether the score of a song or week should be reset.
#pragma once

#include "backend/MusicBeatSubstate.h"

class Alphabet;
class FlxSprite;
class HealthIcon;

class ResetScoreSubState final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    // For a week, `week` is an index into WeekData::weeksList. For a song, it is -1. `character` is only used
    // for songs.
    void init(const std::string& song, int difficulty, const std::string& character, int week = -1);

    Ref<FlxSprite> bg;
    List<Ref<Alphabet>> alphabetArray; // the headings, which fade in
    Ref<HealthIcon> icon;
    bool onYes = false;
    Ref<Alphabet> yesText, noText;
    std::string song;
    int difficulty = 0, week = -1;

    void updateOptions();
    void update(double elapsed) override;

private:
    Ref<Alphabet> addHeading(const std::string& text, double y);
    void addIcon(const std::string& character, double size);
    // The week's file name without ".json", as in WeekData::weeksList. Nothing if `week` isn't a valid index.
    std::optional<std::string> weekKey() const;
    std::string shownName() const;
    void reset() const;
};
