/*
 * Runs the menu over a paused song. create() collects the rows, starts silent music and slides in
 * the credits; update() then reads the keys in each frame and hands the chosen row to accept().
 * Rows are told apart by their text alone, so a text in menuItemsOG has to match the comparisons
 * in accept(), update() and regenMenu(). The actions work on PlayState::instance and the static
 * fields of CurrentSong, so a song must be loaded. The "Skip Time" methods share curTime:
 * chooseTime() changes it, updateSkipTimeText() shows it and skipTime() applies it.
 */
#include "substates/PauseSubState.h"

#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/Controls.h"
#include "backend/MusicBeatState.h"
#include "backend/Paths.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/Label.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/math/FlxRandom.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "flixel/tweens/FlxTween.h"
#include "flixel/util/FlxColor.h"
#include "flixel/util/FlxStringUtil.h"
#include "hxvlc/flixel/FlxVideoSprite.h"
#include "objects/Alphabet.h"
#include "objects/MenuRows.h"
#include "openfl/media/Sound.h"
#include "options/OptionsState.h"
#include "states/PlayState.h"
#include "states/enterSong.h"

#include <cmath>

// Being static, it outlives the menu: a value set once also holds for later pauses, until it is
// set again.
std::optional<std::string> PauseSubState::songName;

const Class& PauseSubState::classTable() {
    using Me = PauseSubState;
    // Built at the first call and then reused. The braces after restartSong and changeSelection
    // repeat the default arguments from the header, because a function pointer doesn't carry them.
    // Change both places together.
    static const Class& table = define<Me, MusicBeatSubstate>("substates.PauseSubState")
                                    .constructor<>()
                                    .statics("songName", &songName)
                                    .staticMethod("restartSong", &restartSong, {false})
                                    .field("grpMenuShit", &Me::grpMenuShit)
                                    .field("menuItems", &Me::menuItems)
                                    .field("menuItemsOG", &Me::menuItemsOG)
                                    .field("difficultyChoices", &Me::difficultyChoices)
                                    .field("curSelected", &Me::curSelected)
                                    .field("pauseMusic", &Me::pauseMusic)
                                    .field("practiceText", &Me::practiceText)
                                    .field("skipTimeText", &Me::skipTimeText)
                                    .field("skipTimeTracker", &Me::skipTimeTracker)
                                    .field("curTime", &Me::curTime)
                                    .field("holdTime", &Me::holdTime)
                                    .field("cantUnpause", &Me::cantUnpause)
                                    .field("texts", &Me::texts)
                                    .field("data", &Me::data)
                                    .method("changeSelection", &Me::changeSelection, {0})
                                    .method("regenMenu", &Me::regenMenu)
                                    .method("getPauseSong", &Me::getPauseSong)
                                    .method("updateSkipTextStuff", &Me::updateSkipTextStuff)
                                    .method("updateSkipTimeText", &Me::updateSkipTimeText);
    return table;
}

namespace {
// A position below zero counts as 0, so -1500 gives 0 and curTime starts no earlier than the song
// does.
double songPosition() { return std::max(0.0, Conductor::songPosition); }
double songLength() { return FlxG::sound->music ? FlxG::sound->music->length() : 0; }

// Creates a label at the right edge. Long texts are made smaller, down to half the size. If that isn't
// enough, they are wrapped. Two of these lines are as high as one normal line.
Ref<FlxText> labelAtRight(double y, const std::string& text, int size) {
    constexpr double frameCounter = 280; // width of the FPS counter in a narrow window
    // In a game 1280 wide, this leaves 980 for the text.
    const double room = FlxG::width - 20 - frameCounter;
    const auto label = makeLabel(0, y, 0, text, size, TextAlign::Right);
    fitText(*label, text, size, room);
    // Below half the size, the text goes back to half (32 gives 16), and the fixed field width
    // makes it wrap instead.
    if (label->size() < size / 2) {
        label->set_size(size / 2);
        label->set_fieldWidth(room);
    }
    // Comes last, because the width is only final after shrinking and wrapping.
    label->set_x(FlxG::width - (label->width() + 20));
    return label;
}
}

void PauseSubState::init() {
    MusicBeatSubstate::init();
    curTime = songPosition();
}

void PauseSubState::create() {
    if (CurrentSong::chartingMode) {
        // Places the extra rows between "Restart Song" and "Options". `place` grows with each
        // insertion, which keeps them in the order written here. While the song is still starting
        // there is no "Skip Time", and the rows after it move up by one.
        int place = 2;
        menuItemsOG.insert(place++, "Leave Charting Mode");
        if (!PlayState::instance->startingSong) menuItemsOG.insert(place++, "Skip Time");
        for (const char* const row : {"End Song", "Toggle Practice Mode", "Toggle Botplay"})
            menuItemsOG.insert(place++, row);
    }
    menuItems = menuItemsOG;
    startMusic();
    // The order matters from here on: addCredits() moves the practiceText that addLabels() makes,
    // and listCredits() needs `data` to fill the `texts` that addCredits() shows.
    addLabels();
    data = CurrentSong::metadata;
    listCredits();
    addCredits();
    grpMenuShit = make<FlxTypedGroup>();
    add(grpMenuShit);
    regenMenu();
    // Cameras are drawn in the order of the list, so on the last one the menu lies above the song.
    set_cameras({FlxG::cameras->list.back()});
    MusicBeatSubstate::create();
}

// Nothing means silence. "none" in either place wins, even if the other one names a song.
// Otherwise songName goes first, and the player's choice counts when songName is unset or empty.
std::optional<std::string> PauseSubState::getPauseSong() const {
    const std::string own = songName ? Paths::formatToSongPath(*songName) : "";
    const std::string chosen = Paths::formatToSongPath(ClientPrefs::data->pauseMusic);
    if (own == "none" || chosen == "none") return std::nullopt;
    return own.empty() ? chosen : own;
}

// The music gets a sound of its own, so that FlxG::sound->music remains the song, whose length
// songLength() reads. Without a name, nothing is loaded into it, but the object still exists for
// update() and openOptions().
void PauseSubState::startMusic() {
    pauseMusic = make<FlxSound>();
    if (const auto name = getPauseSong()) pauseMusic->loadEmbedded(loopedMusic(*name), true, true);
    pauseMusic->set_volume(0);
    // Starts at a random place in the first half: for 60000 ms of music, between 0 and 30000. It
    // is silent at first, and update() raises the volume.
    pauseMusic->play(false, FlxG::random->Int(0, int(pauseMusic->length() / 2)));
    FlxG::sound->list->add(pauseMusic);
}

void PauseSubState::addLabels() {
    const auto shade = makeVeil(0);
    add(shade);
    FlxTween::tween(shade, {{"alpha", 0.6}}, 0.4, {.ease = FlxEase::quartInOut});

    practiceText = labelAtRight(116, "Practice Mode", 32);
    // The label is made even when practice mode is off, because accept() only switches its
    // visibility later.
    practiceText->set_visible(PlayState::instance->practiceMode);
    add(practiceText);
    const auto chartingText = labelAtRight(0, "Charting Mode", 32);
    chartingText->set_y(FlxG::height - (chartingText->height() + 20));
    chartingText->set_visible(CurrentSong::chartingMode);
    add(chartingText);
}

void PauseSubState::listCredits() {
    // Drops a line without content, so a song that names no artist gets no "Art: " line.
    const auto addLine = [&](const std::string& title, const std::string& content) {
        if (!content.empty()) texts.push(title + content);
    };
    if (data) {
        const Value credits = data["credits"], card = data["card"];
        const auto names = [&](const char* list) {
            std::string all;
            // The names "A" and "B" become "A, B". If there is no list to convert, the result
            // stays empty and addLine() leaves the line out.
            if (const auto people = credits.get(list).to<List<std::string>>())
                for (const std::string& name : people) all += (all.empty() ? "" : ", ") + name;
            return all;
        };
        const std::string musicians = names("music"), title = card.get("name").to<std::string>();
        // The dash only appears between two parts: "A, B - Title", but just "Title" when there are
        // no musicians.
        addLine("", musicians + (musicians.empty() || title.empty() ? "" : " - ") + title);
        addLine("Chart: ", names("chart"));
        addLine("Art: ", names("art"));
        addLine("Code: ", names("code"));
        addLine("Voice Acting: ", names("va"));
        addLine("Original: ", names("original"));
        addLine("Based on: ", card.get("basedOn").to<std::string>());
    }
    // Added even without metadata, so addCredits() has at least one line. The line break at its
    // start sets it apart from the credits.
    texts.push("\nBlueballed: " + std::to_string(CurrentSong::deathCounter));
}

void PauseSubState::addCredits() {
    for (int i = 0; i < int(texts.size()); ++i) {
        const auto line = labelAtRight(-24 + 24 * i, texts[i], 30);
        line->set_alpha(0);
        add(line);
        FlxTween::tween(line, {{"alpha", 1}, {"y", line->y() + 30 + 10 * i}}, 0.4,
                        {.ease = FlxEase::quartInOut, .startDelay = 0.1 + 0.2 * i});
        // Place "Practice Mode" below the last line.
        practiceText->set_y(std::max(116.0, 6 + 34 * i + line->height() + 4));
    }
}

// Throws away the rows and builds them again from menuItems, so call it after changing that list.
// The first row is selected afterwards.
void PauseSubState::regenMenu() {
    while (grpMenuShit->length() > 0) {
        const Ref<FlxBasic> row = grpMenuShit->members[0];
        if (row) row->kill();
        // `true` also takes the slot out of the list. Without it the length wouldn't shrink, and
        // this loop, which takes member 0 each time, wouldn't end. The local reference keeps the
        // row alive until destroy().
        grpMenuShit->remove(row, true);
        if (row) row->destroy();
    }
    for (int i = 0; i < int(menuItems.size()); ++i) {
        const auto row = make<Alphabet>(90, 320, menuItems[i], true);
        row->isMenuItem = true;
        row->targetY = i;
        grpMenuShit->add(row);
        if (menuItems[i] != "Skip Time") continue;

        // Placed and filled right away, so that the label is correct before the first update().
        skipTimeText = makeLabel(0, 0, 0, "", 64, TextAlign::Center, 2);
        skipTimeTracker = row;
        add(skipTimeText);
        updateSkipTextStuff();
        updateSkipTimeText();
    }
    curSelected = 0;
    changeSelection();
}

// Moves the selection by `change` rows; 0 only refreshes it. The row whose targetY is 0 is the
// selected one. Arriving at "Skip Time" sets curTime back to the song's position, so a time chosen
// there earlier is lost after moving away.
void PauseSubState::changeSelection(int change) {
    curSelected = selectRow(grpMenuShit, curSelected + change);
    if (skipTimeTracker && skipTimeTracker->targetY == 0) {
        curTime = songPosition();
        updateSkipTimeText();
    }
    playSound("scrollMenu", 0.4);
}

// Called in each frame that doesn't close the menu, because the row moves while the menu scrolls
// and the label has to stay 60 pixels to its right. It is hidden unless the row is fully opaque.
void PauseSubState::updateSkipTextStuff() {
    if (!skipTimeText || !skipTimeTracker) return;
    skipTimeText->setPosition(skipTimeTracker->x() + skipTimeTracker->width() + 60, skipTimeTracker->y());
    skipTimeText->set_visible(skipTimeTracker->alpha() >= 1);
}

void PauseSubState::updateSkipTimeText() {
    // Turns milliseconds into whole seconds, rounded down: at 83500 of 120000 the label reads
    // "1:23 / 2:00".
    const auto clock = [](double time) {
        return FlxStringUtil::formatTime(std::max(0.0, std::floor(time / 1000)));
    };
    if (skipTimeText) skipTimeText->set_text(clock(curTime) + " / " + clock(songLength()));
}

void PauseSubState::update(double elapsed) {
    cantUnpause -= elapsed;
    // Rises by 0.01 per second, so it takes about 50 seconds to get from silence to 0.5.
    if (pauseMusic->volume() < 0.5) pauseMusic->set_volume(pauseMusic->volume() + 0.01 * elapsed);
    MusicBeatSubstate::update(elapsed);

    const Controls& controls = *Controls::instance;
    // Returns at once, so that a closed menu doesn't also act on the other keys of this frame.
    if (controls.BACK()) return close();
    if (FlxG::keys->justPressed(FlxKey::F5)) {
        FlxTransitionableState::skipFades();
        CurrentSong::nextReloadAll = true;
        MusicBeatState::resetState();
    }
    updateSkipTextStuff();
    // The selection moves before the two checks below, so they already work with the new row.
    if (controls.UI_UP_P()) changeSelection(-1);
    if (controls.UI_DOWN_P()) changeSelection(1);
    if (menuItems[curSelected] == "Skip Time") chooseTime(elapsed);
    // The waiting time only applies in controller mode; a key on the keyboard is accepted at once.
    if (controls.ACCEPT() && (cantUnpause <= 0 || !controls.controllerMode)) accept();
}

void PauseSubState::chooseTime(double elapsed) {
    // How far to skip: milliseconds for each key press, and milliseconds per second while a key is held.
    constexpr double step = 1000, speed = 45000;
    const Controls& controls = *Controls::instance;
    const auto press = [&](double change) {
        playSound("scrollMenu", 0.4);
        curTime += change;
        // A new press starts the waiting time again, so quick presses move by single steps.
        holdTime = 0;
    };
    if (controls.UI_LEFT_P()) press(-step);
    if (controls.UI_RIGHT_P()) press(step);
    const bool goesLeft = controls.UI_LEFT();
    if (!goesLeft && !controls.UI_RIGHT()) return;

    holdTime += elapsed;
    // After half a second of holding, time runs at 45 seconds per second: a frame of 1/60 second
    // adds 750 ms. If both directions are held, left wins.
    if (holdTime > 0.5) curTime += speed * elapsed * (goesLeft ? -1 : 1);
    // Wraps around at both ends. In a song of 120000 ms, one step left from 500 gives -500 and
    // then 119500, while 120000 becomes 0. Without music the length is 0 and nothing changes here.
    if (curTime >= songLength())
        curTime -= songLength();
    else if (curTime < 0)
        curTime += songLength();
    updateSkipTimeText();
}

void PauseSubState::skipTime() {
    // An earlier time, such as 30000 when the song is at 45000, is reached by restarting without
    // fades, and startOnTime has to be set before that. For a later time the running song
    // continues and its notes up to there are cleared. An equal time just closes the menu.
    if (curTime < Conductor::songPosition) {
        CurrentSong::startOnTime = curTime;
        return restartSong(true);
    }
    if (curTime != Conductor::songPosition) {
        PlayState::instance->clearNotesBefore(curTime);
        PlayState::instance->setSongTime(curTime);
    }
    close();
}

// Finds the action by the text of the selected row. A text that isn't listed here does nothing,
// which also goes for rows that a script adds. The local reference keeps the song alive while the
// action runs.
void PauseSubState::accept() {
    const Ref<PlayState> song = PlayState::instance;
    const std::string row = menuItems[curSelected];
    if (row == "Resume") {
        if (song->canResumeVideo && song->videoSprite) song->videoSprite->resume();
        close();
    } else if (row == "Restart Song") {
        restartSong();
    } else if (row == "Leave Charting Mode") {
        // The restart is handed over as a callback, so charting mode stays on until
        // askBeforeLoss() runs it.
        song->askBeforeLoss([] {
            restartSong();
            CurrentSong::chartingMode = false;
        });
    } else if (row == "Skip Time") {
        skipTime();
    } else if (row == "End Song") {
        close();
        song->KillNotes();
        song->finishSong(true);
    } else if (row == "Toggle Practice Mode") {
        song->practiceMode = !song->practiceMode;
        CurrentSong::changedDifficulty = true;
        practiceText->set_visible(song->practiceMode);
    } else if (row == "Toggle Botplay") {
        song->cpuControlled = !song->cpuControlled;
        CurrentSong::changedDifficulty = true;
        song->botplayTxt->set_visible(song->cpuControlled);
        song->botplayTxt->set_alpha(1);
        song->botplaySine = 0;
    } else if (row == "Options") {
        openOptions();
    } else if (row == "Exit to menu") {
        song->askBeforeLoss(&exitToMenu);
    }
}

// Static and based on PlayState::instance, so it also works as part of a callback and from scripts
// without a menu object. The tracks are muted first, and those that don't exist are skipped.
void PauseSubState::restartSong(bool noTrans) {
    const Ref<PlayState> song = PlayState::instance;
    song->paused = true;
    for (const Ref<FlxSound>& track : {FlxG::sound->music, song->vocals, song->opponentVocals})
        if (track) track->set_volume(0);
    if (noTrans) FlxTransitionableState::skipFades();
    MusicBeatState::resetState();
}

void PauseSubState::openOptions() {
    OptionsState::onPlayState = true;
    MusicBeatState::switchState(make<OptionsState>());
    const Ref<PlayState> song = PlayState::instance;
    song->paused = true;
    if (song->vocals) song->vocals->set_volume(0);
    song->canResync = false;
    if (ClientPrefs::data->pauseMusic != "None") {
        // Continue the pause music in the options.
        FlxG::sound->playMusic(loopedMusic(Paths::formatToSongPath(ClientPrefs::data->pauseMusic)),
                               pauseMusic->volume());
        FlxTween::tween(FlxG::sound->music, {{"volume", 1}}, 0.8);
        // Together with the starting volume above, this lets the music go on from where pauseMusic
        // was. The time has to be read before pauseMusic is stopped.
        FlxG::sound->music->set_time(pauseMusic->time());
        pauseMusic->stop();
    }
}

void PauseSubState::exitToMenu() {
    PlayState::instance->canResync = false;
    leaveSong();
    FlxG::camera->set_followLerp(0);
}

void PauseSubState::destroy() {
    // The check covers a menu that is destroyed before create() has made the music.
    if (pauseMusic) pauseMusic->destroy();
    MusicBeatSubstate::destroy();
}
