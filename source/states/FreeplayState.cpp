#include "states/FreeplayState.h"

#include "backend/ClientPrefs.h"
#include "backend/CurrentSong.h"
#include "backend/Difficulty.h"
#include "backend/DiscordClient.h"
#include "backend/HiddenSongs.h"
#include "backend/Highscore.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "backend/WeekData.h"
#include "backend/readAhead.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/Label.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/text/FlxText.h"
#include "flixel/tweens/FlxTween.h"
#include "flixel/util/FlxColor.h"
#include "flixel/util/FlxSave.h"
#include "objects/Alphabet.h"
#include "objects/HealthIcon.h"
#include "objects/MenuRows.h"
#include "objects/MusicPlayer.h"
#include "openfl/media/Sound.h"
#include "states/ErrorState.h"
#include "states/MainMenuState.h"
#include "states/SongMetadata.h"

#include <cmath>

int FreeplayState::curSelected = 0, FreeplayState::curWeek = 0;

const Class& FreeplayState::classTable() {
    using Me = FreeplayState;
    static const Class& table = define<Me, MusicBeatState>("states.FreeplayState")
                                    .constructor<>()
                                    .field("songs", &Me::songs)
                                    .field("curTweakNum", &Me::curTweakNum)
                                    .field("lerpSelected", &Me::lerpSelected)
                                    .field("curDifficulty", &Me::curDifficulty)
                                    .field("lerpScore", &Me::lerpScore)
                                    .field("lerpRating", &Me::lerpRating)
                                    .field("intendedScore", &Me::intendedScore)
                                    .field("intendedRating", &Me::intendedRating)
                                    .field("grpSongs", &Me::grpSongs)
                                    .field("curPlaying", &Me::curPlaying)
                                    .field("iconArray", &Me::iconArray)
                                    .field("loadedWeeks", &Me::loadedWeeks)
                                    .field("bg", &Me::bg)
                                    .field("weekBG", &Me::weekBG)
                                    .field("missingTextBG", &Me::missingTextBG)
                                    .field("bottomBG", &Me::bottomBG)
                                    .field("scoreBG", &Me::scoreBG)
                                    .field("arrowL", &Me::arrowL)
                                    .field("arrowR", &Me::arrowR)
                                    .field("intendedColor", &Me::intendedColor)
                                    .field("missingText", &Me::missingText)
                                    .field("bottomText", &Me::bottomText)
                                    .field("weekText", &Me::weekText)
                                    .field("scoreText", &Me::scoreText)
                                    .field("diffText", &Me::diffText)
                                    .field("selector", &Me::selector)
                                    .field("bottomString", &Me::bottomString)
                                    .field("player", &Me::player)
                                    .field("instPlaying", &Me::instPlaying)
                                    .field("holdTime", &Me::holdTime)
                                    .field("stopMusicPlay", &Me::stopMusicPlay)
                                    .method("loadWeekSongs", &Me::loadWeekSongs, {true})
                                    .method("addSong", &Me::addSong)
                                    .method("changeSelection", &Me::changeSelection, {0, true, false})
                                    .method("changeWeek", &Me::changeWeek, {0})
                                    .method("positionHighscore", &Me::positionHighscore)
                                    .method("updateTexts", &Me::updateTexts, {0.0})
                                    .method("getVocalFromCharacter", &Me::getVocalFromCharacter)
                                    .statics("curSelected", &curSelected)
                                    .statics("curWeek", &curWeek)
                                    .statics("vocals", &MusicPlayer::vocals)
                                    .statics("opponentVocals", &MusicPlayer::opponentVocals)
                                    .staticMethod("destroyFreeplayVocals", &destroyFreeplayVocals);
    return table;
}

namespace {
constexpr int defaultColor = int(0xFF9271FD);
const std::string arrowPicture = "sorvelmenus/freemenu/arrow_n_press",
                  pressedArrowPicture = "sorvelmenus/freemenu/arrow_press";

int colorOf(const Value& listed) {
    const auto channels = listed.to<List<Value>>();
    if (!channels || channels.size() < 3) return defaultColor;
    const auto channel = [&](int i) { return std::clamp(channels[i].toInt(), 0, 255); };
    return FlxColor::fromRGB(channel(0), channel(1), channel(2));
}

// Whether the song is a secret that the player hasn't discovered yet.
bool isHidden(const std::string& song) {
    return std::ranges::any_of(hiddenSongs, [&](const HiddenSong& hidden) {
        return song == hidden.title && !(FlxG::save->data && FlxG::save->data[hidden.flag] == Value(true));
    });
}
}

FreeplayState::FreeplayState() = default;

// Runs before the previous screen fades out, so that pictures can be read during the fade.
void FreeplayState::init() {
    MusicBeatState::init();
    for (const char* picture : {"menuDesat", "alphabet"}) readImageAhead(picture);
}

void FreeplayState::create() {
    Paths::clearStoredMemory();
    persistentUpdate = true;
    CurrentSong::isStoryMode = false;
    Mods::updatedOnState = false; // mods may have been added since the last screen opened
    WeekData::reloadWeekFiles(false);
    DiscordClient::changePresence("In the Menus");
    playMenuMusicIfSilent();
    if (WeekData::weeksList.empty()) {
        FlxTransitionableState::skipNextTransIn = true;
        persistentUpdate = false;
        return switchState(
            make<ErrorState>("NO TWEAKS ADDED FOR FREEPLAY\n\nPress BACK to return to Main Menu.", nullptr,
                             [] { switchState(make<MainMenuState>()); }));
    }
    for (const std::string& name : WeekData::weeksList) loadedWeeks.push(WeekData::week(name));
    if (curWeek < 0 || curWeek >= int(loadedWeeks.size())) curWeek = 0;
    Mods::loadTopMod();

    add(bg = makeBackdrop());
    grpSongs = make<FlxTypedGroup>();
    add(grpSongs);
    createTexts();
    WeekData::setDirectoryFromWeek(loadedWeeks[curWeek]);
    loadWeekSongs(loadedWeeks[curWeek], false);
    if (curSelected >= int(songs.size())) curSelected = 0;
    lerpSelected = curSelected;
    changeSelection();
    FlxTween::cancelTweensOf(bg);
    bg->set_color(intendedColor);
    updateTexts();
    MusicBeatState::create();
}

Ref<FlxSprite> FreeplayState::addBar(double x, double y, double width, double height) {
    const auto bar = makeBox(x, y, width, height, FlxColor::BLACK, 0.6);
    add(bar);
    return bar;
}

Ref<FlxText> FreeplayState::addText(double x, double y, double width, const std::string& text, int size) {
    const auto label = makeLabel(x, y, width, text, size, TextAlign::Center);
    add(label);
    return label;
}

Ref<FlxSprite> FreeplayState::addArrow(bool isRight) {
    const auto arrow = make<FlxSprite>();
    arrow->loadGraphic(Paths::image(arrowPicture));
    Paths::image(pressedArrowPicture);
    arrow->set_antialiasing(ClientPrefs::data->antialiasing);
    arrow->scale.set(1.1, 1.1);
    arrow->updateHitbox();
    arrow->screenCenter(FlxAxes::Y);
    arrow->set_flipX(isRight);
    if (isRight) arrow->set_x(FlxG::width - arrow->width());
    add(arrow);
    return arrow;
}

void FreeplayState::createTexts() {
    const double width = FlxG::width, height = FlxG::height;
    scoreBG = addBar(width * 0.7 - 6, 0, 1, 42);
    scoreText = addText(width * 0.7, 5, 0, "", 32);
    scoreText->set_alignment(TextAlign::Right);
    weekBG = addBar(-1, 25, 1, 42);
    weekText = addText(5, 30, 0, "", 32);
    weekText->set_alignment(TextAlign::Left);
    weekText->setBorderStyle(FlxTextBorderStyle::Outline, int(0xFF000000), 2);
    showModName();
    arrowL = addArrow(false);
    arrowR = addArrow(true);

    missingTextBG = addBar(0, 0, width, height);
    missingText = addText(50, 0, width - 100, "", 24);
    missingText->setBorderStyle(FlxTextBorderStyle::Outline, int(0xFF000000));
    missingText->set_visible(false);
    missingTextBG->set_visible(false);

    bottomBG = addBar(0, height - 26, width, 26);
    bottomString =
        "Press SPACE to listen to the Song / Press CTRL to open the Gameplay Changers Menu / Press RESET "
        "to Reset your Score and Accuracy.";
    bottomText = addText(0, height - 22, width, bottomString, 16);

    player = make<MusicPlayer>(this);
    const Ref<FreeplayState> self = this;
    player->songName = [self] { return self->selected() ? self->selected()->songName : ""; };
    player->onSwitch = [self](bool isListening) {
        self->scoreBG->set_visible(!isListening);
        self->scoreText->set_visible(!isListening);
        self->holdTime = 0;
        self->bottomText->set_text(
            isListening ? "Press SPACE to Pause / Press ESCAPE to Exit / Press R to Reset the Song"
                        : self->bottomString);
        if (!isListening) self->positionHighscore();
    };
    add(player);
}

// Shows the name of the week's mod. A long name is shrunk, so that it doesn't cover the score.
void FreeplayState::showModName() {
    curTweakNum = Mods::titleOf(loadedWeeks[curWeek]->folder);
    fitText(*weekText, curTweakNum.toText(), 32, FlxG::width * 0.5 - weekText->x());
}

void FreeplayState::clearRows() {
    songs = {};
    grpSongs->clear();
    for (const Ref<HealthIcon>& icon : iconArray) {
        remove(icon, true);
        icon->destroy();
    }
    iconArray = {};
}

void FreeplayState::loadWeekSongs(const Ref<WeekData>& week, bool resetSelection) {
    if (resetSelection) curSelected = 0;
    clearRows();
    for (const Value& entry : week->songs) {
        const auto parts = entry.to<List<Value>>();
        if (const std::string name = parts[0].toText(); !isHidden(name))
            addSong(name, curWeek, parts[1].toText(), colorOf(parts[2]));
    }
    for (int i = 0; i < int(songs.size()); ++i) addRow(i);
    WeekData::setDirectoryFromWeek();
    changeSelection(0, false, true);
}

void FreeplayState::addSong(const std::string& song, int week, const std::string& character, int color) {
    songs.push(make<SongMetadata>(song, week, character, color));
}

void FreeplayState::addRow(int index) {
    constexpr double widest = 980;
    const auto text = make<Alphabet>(90, FlxG::height / 2. - 40, songs[index]->songName, true);
    text->isMenuItem = text->centeredMenuItem = true;
    text->changeY = false;
    text->targetY = index;
    grpSongs->add(text);
    text->narrowTo(widest);

    const auto icon = make<HealthIcon>();
    icon->sprTracker = text;
    iconArray.push(icon);
    insert(int(members.indexOf(grpSongs)) + 1, icon);
}

void FreeplayState::changeSelection(int change, bool isHeard, bool quiet) {
    if (!quiet && player->playingMusic) return;
    curSelected += change;
    if (curSelected >= int(songs.size())) curSelected = 0;
    if (curSelected < 0) curSelected = std::max(0, int(songs.size()) - 1);
    if (isHeard) playSound("scrollMenu", 0.4);

    const Ref<SongMetadata> song = selected();
    const int color = song ? song->color : defaultColor;
    if (color != intendedColor) {
        intendedColor = color;
        FlxTween::cancelTweensOf(bg);
        FlxTween::color(bg, 1, bg->color(), intendedColor);
    }
    for (int i = 0; i < int(songs.size()); ++i) {
        const double alpha = i == curSelected ? 1 : 0.6;
        for (const Ref<FlxSprite>& part :
             {Ref<FlxSprite>(grpSongs->at<Alphabet>(i)), Ref<FlxSprite>(iconArray[i])})
            if (part && part->alpha() != alpha) part->set_alpha(alpha);
    }
    intendedScore = 0;
    intendedRating = 0;
    if (song) {
        Mods::currentModDirectory = song->folder;
        CurrentSong::storyWeek = song->week;
        Difficulty::loadFromWeek();
        curDifficulty = Difficulty::defaultIndexFor(song->songName);
        // Read the score directly. Highscore::getScore() would add an entry for each song that was never
        // played, and write the save file every time.
        const std::string key = Highscore::formatSong(song->songName, curDifficulty);
        intendedScore = Highscore::songScores()[key].toInt();
        if (Highscore::songRating().has(key)) intendedRating = Highscore::songRating()[key].toFloat();
    }
    if (missingText->visible()) showRows(true);
    missingText->set_visible(false);
    missingTextBG->set_visible(false);
    if (!quiet) positionHighscore();
}

void FreeplayState::changeWeek(int change) {
    curWeek += change;
    if (curWeek >= int(loadedWeeks.size())) curWeek = 0;
    if (curWeek < 0) curWeek = int(loadedWeeks.size()) - 1;
    showModName();
    WeekData::setDirectoryFromWeek(loadedWeeks[curWeek]);
    loadWeekSongs(loadedWeeks[curWeek]);
}

void FreeplayState::positionHighscore() {
    scoreText->set_x(FlxG::width - scoreText->width() - 6);
    scoreBG->scale.set(FlxG::width - scoreText->x() + 6, scoreBG->scale.y());
    scoreBG->set_x(FlxG::width - scoreBG->scale.x() / 2);
}

void FreeplayState::updateTexts(double elapsed) {
    lerpSelected = curSelected + (lerpSelected - curSelected) * std::exp(-9.6 * elapsed);
    scrollRows(grpSongs, iconArray, lerpSelected);
    // Load icons only when their rows become visible, because a week may have hundreds of songs.
    for (int i = 0; i < int(iconArray.size()); ++i)
        if (iconArray[i]->visible()) iconArray[i]->changeIcon(songs[i]->songCharacter);
}

void FreeplayState::showRows(bool isShown) {
    grpSongs->set_visible(isShown);
    updateTexts();
}

void FreeplayState::closeSubState() {
    if (player) changeSelection(0, false);
    if (grpSongs) showRows(true);
    persistentUpdate = true;
    MusicBeatState::closeSubState();
}

void FreeplayState::destroy() {
    if (isDestroyed()) return;
    MusicBeatState::destroy();
    FlxG::set_autoPause(ClientPrefs::data->autoPause);
    if (!stopMusicPlay) playMenuMusicIfSilent();
}
