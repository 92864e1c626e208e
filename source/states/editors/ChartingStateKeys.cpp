// What the keyboard and the mouse wheel do.
#include "backend/Conductor.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/KelvoUISlider.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/text/FlxText.h"
#include "states/editors/ChartingState.h"
#include "states/editors/content/wantsToSave.h"

#include <algorithm>
#include <cmath>

namespace {
bool isHeld(int key) { return FlxG::keys->pressed(key); }
bool isPressed(int key) { return FlxG::keys->justPressed(key); }
// Returns -1 if only `back` was pressed in this frame, 1 if only `forth` was, otherwise 0.
int pressedOf(int back, int forth) { return int(isPressed(forth)) - int(isPressed(back)); }
int shiftFactor() { return isHeld(FlxKey::SHIFT) ? 4 : 1; }

// Returns the entry before or after `now` in the list, or the first entry if `now` isn't listed.
template<class T> T neighbour(const List<T>& steps, T now, int direction) {
    return steps[std::clamp<std::ptrdiff_t>(steps.indexOf(now) + direction, 0,
                                            std::ptrdiff_t(steps.size()) - 1)];
}
}

void ChartingState::takePlaybackKeys(double elapsed) {
    changeRate(elapsed);
    if (vortexEnabled && pressLanes()) return;

    // With Control, letters are shortcuts, so W and S don't scroll. If Control is released first, they still
    // don't scroll until they are released, too.
    const bool isCommand = holdsControl();
    blocksScroll_ = isCommand || (blocksScroll_ && (isHeld(FlxKey::S) || isHeld(FlxKey::W)));
    const int pages = isCommand || isHeld(FlxKey::ALT) ? 0 : pressedOf(FlxKey::A, FlxKey::D);
    const int way = blocksScroll_ ? 0 : int(isHeld(FlxKey::S)) - int(isHeld(FlxKey::W));
    const int wheel = Widget::ownsPointer() ? 0 : FlxG::mouse->wheel();
    if (pages != 0)
        pauseAndGoToSection(curSec + pages * shiftFactor());
    else if (!isCommand && isPressed(FlxKey::R))
        goToSection(isHeld(FlxKey::SHIFT) ? 0 : curSec);
    else if (way != 0 || wheel != 0)
        scroll(way, wheel, elapsed);
    else if (isPressed(FlxKey::SPACE))
        setSongPlaying(!isSongPlaying());
}

// Number keys add a note at the snap point at or before the time line, or delete the note there. Returns
// whether a number key was pressed.
bool ChartingState::pressLanes() {
    const double start = cachedSectionTimes[curSec], snap = stepCrochet(curSec) * 16 / curQuant_;
    const double time = start + std::floor((Conductor::songPosition - start) / snap) * snap;
    const Notes added, deleted;
    for (int lane = 0; lane < lanes; ++lane) {
        if (!isPressed(keysArray[lane])) continue;
        const auto there = notesBetween(time - 1, time + 1);
        const auto old =
            std::ranges::find(there, lane, [](const Ref<MetaNote>& note) { return note->chartNoteData; });
        if (old != there.end())
            deleted.push(*old);
        else
            added.push(createNote(newNote(time, lane)));
    }
    if (added.empty() && deleted.empty()) return false;
    deleteNotes(deleted);
    for (const Ref<MetaNote>& note : added) insertNote(note);
    if (!added.empty()) addUndoAction("Add Note", {{"notes", added}});
    softReloadNotes(true);
    return true;
}

void ChartingState::changeRate(double elapsed) {
    const bool isFaster = isHeld(FlxKey::RBRACKET);
    if (!isFaster && !isHeld(FlxKey::LBRACKET)) return;
    playbackRate = isHeld(FlxKey::ALT) ? 1
                                       : std::clamp(playbackRate + (isFaster ? elapsed : -elapsed),
                                                    playbackSlider->min(), playbackSlider->max());
    playbackSlider->set_value(playbackRate);
    setPitch();
}

void ChartingState::pauseAndGoToSection(int section) {
    if (isSongPlaying()) setSongPlaying(false);
    section = std::clamp(section, 0, sectionAt(songLength() - 1));
    if (section != curSec) goToSection(section);
}

void ChartingState::goToSection(int section) {
    // Go a tiny bit past the section's start, so that rounding can't lead into the section before.
    setSongPosition(cachedSectionTimes[section] + (section > 0 ? 0.000001 : 0));
    loadSection(section);
}

void ChartingState::scroll(int way, int wheel, double elapsed) {
    if (isSongPlaying()) setSongPlaying(false);
    const double factor = shiftFactor() / (isHeld(FlxKey::ALT) ? 4. : 1.);
    const double position = Conductor::songPosition;
    const double direction = way < 0 || (way == 0 && wheel > 0) ? -1 : 1;
    if (wheel == 0 || !mouseSnapCheckBox->checked()) {
        const double pace = Conductor::crochet * 1.5 / curZoom * (wheel != 0 ? 4 : 1);
        return setSongPosition(position + direction * factor * pace * elapsed);
    }
    // At the start of a section, scrolling back uses the snap points of the section before.
    const int section = sectionAt(wheel > 0 ? position - 0.001 : position);
    const double start = cachedSectionTimes[section], snap = stepCrochet(section) * 16 / curQuant_ / curZoom;
    const double points = std::round((position - start) / snap - wheel * factor);
    setSongPosition(start + points * snap + 0.000001);
}

bool ChartingState::takeEditingKeys() {
    if (isPressed(FlxKey::ENTER)) {
        goToPlayState();
        return true;
    }
    const bool isCommand = holdsControl();
    if (isCommand) takeCommand();
    const bool cancelsDrag =
        isMovingNotes && (isPressed(FlxKey::ESCAPE) || FlxG::mouse->justPressed(FlxMouse::Right));
    if (isPressed(FlxKey::DELETE) || isPressed(FlxKey::BACKSPACE) || cancelsDrag) {
        deleteSelectedNotes();
    } else if (const int finer = pressedOf(FlxKey::LEFT, FlxKey::RIGHT)) {
        set_curQuant(neighbour(quantizations, curQuant_, finer));
        forceDataUpdate = true;
    } else if (const int closer = isCommand ? 0 : pressedOf(FlxKey::Z, FlxKey::X)) {
        changeZoom(neighbour(zoomList, curZoom, closer));
    }
    return false;
}

void ChartingState::takeCommand() {
    static constexpr struct {
        int key;
        void (ChartingState::*run)();
        bool isOffWhileDragging = false;
    } commands[] = {
        {FlxKey::Z, &ChartingState::undo}, // undo() and redo() check for dragging themselves
        {FlxKey::Y, &ChartingState::redo},
        {FlxKey::X, &ChartingState::cutSelectedNotes, true},
        {FlxKey::C, &ChartingState::copySelectedNotes, true},
        {FlxKey::V, &ChartingState::pasteAndDrag, true},
        {FlxKey::A, &ChartingState::selectSection, true},
    };
    for (const auto& command : commands)
        if (isPressed(command.key) && !(isMovingNotes && command.isOffWhileDragging))
            return (this->*command.run)();
}

void ChartingState::changeZoom(double zoom) {
    movingNotesLastY_ *= zoom / curZoom;
    curZoom = zoom;
    repositionNotes();
    loadSection();
    updateScrollY();
    showOutput("Zoom: " + std::to_string(std::lround(curZoom * 100)) + "%");
}

// Q and E also work while a number field has the focus, because number fields ignore letters.
void ChartingState::takeSustainKeys() {
    // A drag starts with Control held, so Control doesn't disable the keys during a drag.
    const bool isCommand = holdsControl() && !isMovingNotes;
    const int way = isCommand ? 0 : pressedOf(FlxKey::Q, FlxKey::E);
    if (way == 0 || selectedNotes.empty()) return;
    changeSustains(way * Conductor::stepCrochet / 2 * shiftFactor());
}
