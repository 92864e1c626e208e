// The selection, commands for everything in it, and the clipboard.
#include "backend/ui/KelvoUIInputText.h"
#include "core/Log.h"
#include "states/editors/ChartingState.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

// Makes a sprite look unselected.
void ChartingState::removeHighlight(MetaNote& sprite) {
    ColorTransform& colors = sprite.colorTransform;
    colors.redMultiplier = colors.greenMultiplier = colors.blueMultiplier = 1;
    sprite.isMarked = false;
    if (sprite.animation->curAnim()) sprite.animation->curAnim()->set_curFrame(0);
}

void ChartingState::resetSelectedNotes() {
    for (const Ref<MetaNote>& sprite : selectedNotes) removeHighlight(*sprite);
    selectedNotes = {};
    isSelectedByEdit_ = false;
    onSelectNote();
}

// Clears the selection if it was made by an edit, not by the user, and is out of view. Otherwise a type or a
// value that is meant for the next note would also change notes that the user can't see.
void ChartingState::deselectIfOutOfView() {
    if (!isSelectedByEdit_ || isMovingNotes || KelvoUIInputText::focusOn()) return;
    const double from = getMinNoteTime(curSec - prevGridBg->visible()),
                 to = getMaxNoteTime(curSec + nextGridBg->visible());
    const auto isSeen = [=](const Ref<MetaNote>& sprite) {
        return sprite->strumTime >= from && sprite->strumTime < to;
    };
    if (!selectedNotes.empty() && std::ranges::none_of(selectedNotes, isSeen)) resetSelectedNotes();
}

void ChartingState::pulseSelectedNotes(double elapsed) {
    if (selectedNotes.empty()) return void(noteSelectionSine_ = 0);
    noteSelectionSine_ += elapsed;
    const double shade =
        std::cos(std::numbers::pi * noteSelectionSine_ * (isMovingNotes ? 8 : 2)) * 0.25 + 0.75;
    // Skip sprites beyond the neighbouring sections, because they aren't drawn.
    const double from = getMinNoteTime(curSec - 1), to = getMaxNoteTime(curSec + 1);
    for (const Ref<MetaNote>& sprite : selectedNotes) {
        if (sprite->strumTime < from || sprite->strumTime >= to) continue;
        ColorTransform& colors = sprite->colorTransform;
        colors.redMultiplier = colors.greenMultiplier = colors.blueMultiplier = shade;
        sprite->isMarked = true;
        if (!sprite->isEvent) sprite->animation->update(elapsed);
    }
}

void ChartingState::selectSection() {
    const Notes old = selectedNotes.copy();
    resetSelectedNotes();
    curRenderedNotes->each<MetaNote>([&](MetaNote& sprite) {
        if (!isLocked(sprite)) selectedNotes.push(&sprite);
    });
    addUndoAction("Select Note", {{"current", selectedNotes.copy()}, {"old", old}});
    onSelectNote();
    trace("Notes selected: " + std::to_string(selectedNotes.size()));
}

void ChartingState::deleteNotes(const Notes& sprites) {
    if (sprites.empty()) return;
    const Notes removedNotes;
    const Events removedEvents;
    for (const Ref<MetaNote>& sprite : sprites) {
        if (const Ref<EventMetaNote> event = sprite.as<EventMetaNote>())
            removedEvents.push(event);
        else
            removedNotes.push(sprite);
    }
    actionRemoveNotes(removedNotes, removedEvents);
    addUndoAction("Delete Note", {{"notes", removedNotes}, {"events", removedEvents}});
}

void ChartingState::deleteSelectedNotes() {
    if (selectedNotes.empty()) return;
    movingNotes->clear();
    isMovingNotes = false;
    deleteNotes(selectedNotes);
}

// The copied times are relative to the earliest entry.
void ChartingState::copySelectedNotes() {
    if (selectedNotes.empty()) return;
    copiedNotes = {};
    copiedEvents = {};
    double first = std::numeric_limits<double>::infinity();
    for (const Ref<MetaNote>& sprite : selectedNotes) first = std::min(first, sprite->strumTime);
    for (const Ref<MetaNote>& sprite : selectedNotes) {
        const List<Value> entry = makeNoteDataCopy(sprite->songData, sprite->isEvent);
        entry.set(0, sprite->strumTime - first);
        (sprite->isEvent ? copiedEvents : copiedNotes).push(entry);
    }
}

void ChartingState::cutSelectedNotes() {
    copySelectedNotes();
    deleteSelectedNotes();
}

ChartingState::Notes ChartingState::pasteCopiedNotesToSection(bool pasteNotes, bool pasteEvents) {
    return paste(pasteNotes, pasteEvents, 0);
}

ChartingState::Notes ChartingState::paste(bool pasteNotes, bool pasteEvents, int firstLane) {
    const auto copyOf = [this, start = cachedSectionTimes[curSec]](const Value& entry, bool isEvent) {
        const List<Value> copy = makeNoteDataCopy(entry.to<List<Value>>(), isEvent);
        copy.set(0, withoutRounding(copy[0].toFloat() + start));
        return copy;
    };
    const Notes addedNotes;
    const Events addedEvents;
    if (pasteNotes)
        for (const Value& entry : copiedNotes) {
            const List<Value> copy = copyOf(entry, false);
            if (firstLane > 0) copy.set(1, copy[1].toInt() - firstLane);
            addedNotes.push(createNote(copy, sectionAt(copy[0].toFloat())));
        }
    if (pasteEvents)
        for (const Value& entry : copiedEvents) addedEvents.push(createEvent(copyOf(entry, true)));
    if (addedNotes.empty() && addedEvents.empty()) {
        showOutput("Nothing to paste!", true);
        return {};
    }
    const Notes pasted = addedNotes.copy();
    for (const Ref<EventMetaNote>& event : addedEvents) pasted.push(event);
    for (const Ref<MetaNote>& note : addedNotes) notes.push(note);
    for (const Ref<EventMetaNote>& event : addedEvents) events.push(event);
    loadSection();

    std::string message;
    if (!addedNotes.empty()) message = "Notes Added: " + std::to_string(addedNotes.size());
    if (!addedEvents.empty())
        message += (message.empty() ? "" : "\n") + ("Events Added: " + std::to_string(addedEvents.size()));
    showOutput(message);
    addUndoAction("Add Note", {{"notes", addedNotes}, {"events", addedEvents}});
    return pasted;
}

// Pastes the clipboard, starting in the first lane. The pasted block then jumps to the mouse, as far as the
// outer lanes allow, and follows the mouse until the next click.
void ChartingState::pasteAndDrag() {
    if (copiedNotes.empty() && copiedEvents.empty()) return;
    selectionBox->set_visible(false);
    resetSelectedNotes();
    int lowest = copiedNotes.empty() ? 0 : lanes;
    for (const Value& entry : copiedNotes) lowest = std::min(lowest, entry.at(1).toInt());
    // Add an empty action, which changes nothing when it is undone. Scripts that read `undoActions` may rely
    // on three actions for each paste.
    addUndoAction("Add Note", Record());
    selectedNotes = paste(true, true, lowest);
    // Don't call onSelectNote(): it would also change the note type and the event fields, which new notes and
    // events use.
    updateSelectedEventText();
    isSelectedByEdit_ = true;
    double earliest = std::numeric_limits<double>::infinity();
    for (const Ref<MetaNote>& sprite : selectedNotes) earliest = std::min(earliest, sprite->chartY);
    moveSelectedNotes(0, earliest);
}
