/*
 * Asks "Yes" or "No" before a score is deleted, for one song or a whole week. init() builds
 * everything, with the headings and the icon invisible; update() fades them in, switches the
 * answer and closes the substate on either key. The sign of `week` decides between the two cases
 * throughout: below 0 it is a song with an icon, otherwise an index that weekKey() turns into the
 * key for the name and the reset. onYes holds the current answer, and updateOptions() must follow
 * each change of it to show it.
 */
#include "substates/ResetScoreSubState.h"

#include "backend/Controls.h"
#include "backend/Highscore.h"
#include "backend/WeekData.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/MenuSounds.h"
#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "objects/Alphabet.h"
#include "objects/HealthIcon.h"

const Class& ResetScoreSubState::classTable() {
    using Me = ResetScoreSubState;
    // The -1 repeats the header's default for `week`, so scripts can leave it out for a song.
    static const Class& table = define<Me, MusicBeatSubstate>("substates.ResetScoreSubState")
                                    .constructor<std::string, int, std::string, int>({-1})
                                    .field("bg", &Me::bg)
                                    .field("alphabetArray", &Me::alphabetArray)
                                    .field("icon", &Me::icon)
                                    .field("onYes", &Me::onYes)
                                    .field("yesText", &Me::yesText)
                                    .field("noText", &Me::noText)
                                    .field("song", &Me::song)
                                    .field("difficulty", &Me::difficulty)
                                    .field("week", &Me::week)
                                    .method("updateOptions", &Me::updateOptions);
    return table;
}

namespace {
constexpr double nameY = 270, answerY = nameY + 150;

void center(FlxSprite& sprite, double distance = 0) {
    sprite.set_x((FlxG::width - sprite.width()) / 2 + distance);
}
}

void ResetScoreSubState::init(const std::string& song, int difficulty, const std::string& character,
                              int week) {
    MusicBeatSubstate::init();
    this->song = song;
    this->difficulty = difficulty;
    this->week = week;
    add(bg = makeVeil(0));
    // This must stay the first heading and the name the second, because addIcon() takes the name
    // from alphabetArray[1].
    addHeading("Reset the score of", nameY - 90);
    const std::string shown = shownName();
    // Counts characters rather than bytes, so accented or non-Latin names aren't taken for longer
    // than they are.
    const double size = codePointCount(shown) > 18 ? 0.8 : 1;
    const auto name = addHeading(shown, nameY);
    // Make a long name narrower, so that there is room for the icon.
    const double widest = FlxG::width - 200 * size;
    // Only the horizontal scale shrinks. At a width of 1280 and size 0.8, 1120 is the limit, so a
    // name 1600 wide gets 0.7.
    name->set_scaleX(std::min(size, widest / name->width()));
    // Moves a song's name to the right to make room for the icon on its left. addIcon() uses this
    // position, so it has to come afterwards.
    center(*name, week < 0 ? 60 * size : 0);
    if (week < 0) addIcon(character, size);

    for (Ref<Alphabet>* const answer : {&yesText, &noText}) {
        *answer = make<Alphabet>(0, answerY, answer == &yesText ? "Yes" : "No", true);
        add(*answer);
    }
    for (const Ref<AlphaCharacter>& letter : yesText->letters) letter->set_color(FlxColor::RED);
    updateOptions();
}

Ref<Alphabet> ResetScoreSubState::addHeading(const std::string& text, double y) {
    const auto heading = make<Alphabet>(0, y, text, true);
    center(*heading);
    heading->set_alpha(0);
    alphabetArray.push(heading);
    add(heading);
    return heading;
}

void ResetScoreSubState::addIcon(const std::string& character, double size) {
    const Ref<Alphabet> name = alphabetArray[1];
    icon = make<HealthIcon>(character);
    icon->setGraphicSize(int(icon->width() * size));
    icon->updateHitbox();
    icon->setPosition(name->x() - icon->width() + 10 * size, name->y() - 30);
    icon->set_alpha(0);
    add(icon);
}

// An index outside the list gives nothing. Then shownName() is left with an empty key and reset()
// deletes nothing.
std::optional<std::string> ResetScoreSubState::weekKey() const {
    if (week < 0 || week >= int(WeekData::weeksList.size())) return {};
    return WeekData::weeksList[week];
}

std::string ResetScoreSubState::shownName() const {
    if (week < 0) return song;
    const std::string key = weekKey().value_or("");
    const auto record = WeekData::week(key);
    // Falls back to the key when the week has no record or its record has no name.
    return record ? record->weekName.value_or(key) : key;
}

void ResetScoreSubState::updateOptions() {
    const auto show = [](Alphabet& answer, bool isChosen, double distance) {
        const double size = isChosen ? 1 : 0.75;
        answer.set_alpha(isChosen ? 1 : 0.6);
        // Keep the vertical centre while changing the size.
        const double middle = answer.y() + answer.height() / 2;
        answer.setScale(size);
        // A height of 80 that shrinks to 60 moves the answer down by 10. The middle has to be
        // taken before the scale changes.
        answer.set_y(middle - answer.height() / 2);
        center(answer, distance);
    };
    show(*yesText, onYes, -200);
    show(*noText, !onYes, 200);
    // onYes serves as the frame number: 0 for "No", 1 for "Yes".
    if (icon && icon->animation->curAnim()) icon->animation->curAnim()->set_curFrame(onYes);
}

void ResetScoreSubState::update(double elapsed) {
    // Both fades take 0.4 seconds: 0.6 at 1.5 per second here, and 1 at 2.5 per second for the
    // headings and icon.
    bg->set_alpha(std::min(bg->alpha() + elapsed * 1.5, 0.6));
    for (const Ref<Alphabet>& heading : alphabetArray) heading->set_alpha(heading->alpha() + elapsed * 2.5);
    if (icon) icon->set_alpha(icon->alpha() + elapsed * 2.5);
    if (controls()->UI_LEFT_P() || controls()->UI_RIGHT_P()) {
        playSound("scrollMenu");
        onYes = !onYes;
        updateOptions();
    }
    if (controls()->BACK() || controls()->ACCEPT()) {
        // If both keys are pressed in the same frame, going back wins and the score is kept.
        if (!controls()->BACK() && onYes) reset();
        playSound("cancelMenu");
        close();
    }
    MusicBeatSubstate::update(elapsed);
}

void ResetScoreSubState::reset() const {
    if (week < 0)
        Highscore::resetSong(song, difficulty);
    else if (const auto key = weekKey())
        Highscore::resetWeek(*key, difficulty);
}
