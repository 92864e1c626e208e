// Asks whether the score of a song or week is to be forgotten.
#pragma once

#include "backend/MusicBeatSubstate.h"

class Alphabet;
class FlxSprite;
class HealthIcon;

class ResetScoreSubState final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    // `week` is an index into WeekData::weeksList, -1 for a song, which alone has a character.
    void init(const std::string& song, int difficulty, const std::string& character, int week = -1);

    Ref<FlxSprite> bg;
    List<Ref<Alphabet>> alphabetArray; // what fades in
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
    // Its name in the list, if there is one at that place.
    std::optional<std::string> weekKey() const;
    std::string shownName() const;
    void reset() const;
};
