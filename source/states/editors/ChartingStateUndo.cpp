// Undo and redo for the last edits. The record of an edit holds the sprites themselves, so that a deleted
// sprite exists until its record is dropped.
#include "backend/ui/MenuSounds.h"
#include "states/editors/ChartingState.h"

#include <unordered_set>

namespace {
constexpr std::size_t mostActions = 15;

// Returns the sprites in one list of an edit's record, or an empty list if the record lacks that list.
template<class T> List<Ref<T>> listOf(const Value& data, const char* field) {
    const Value list = data.get(field);
    return list.isList() ? list.to<List<Ref<T>>>() : List<Ref<T>>();
}
}

// Puts the new record at index 0, so the newest edit comes first and currentUndo counts the undone
// edits at the front. Those are removed before the insert, since they can't be redone on top of a
// different edit: with currentUndo at 2, the two front records go and currentUndo ends at 0.
void ChartingState::addUndoAction(const std::string& action, const Record& data) {
    for (; currentUndo > 0; --currentUndo) undoActions.removeAt(0);
    undoActions.insert(0, {{"action", action}, {"data", data}});
    if (undoActions.size() > mostActions) undoActions.resize(mostActions);
}

void ChartingState::dropUndoActions() {
    undoActions = {};
    currentUndo = 0;
}

void ChartingState::undo() {
    if (isMovingNotes || currentUndo >= int(undoActions.size())) return playSound("cancelMenu", 0.4);
    // Records before currentUndo are undone already, so the one at that index is the newest edit
    // still in force. The counter is raised before the message: the first undo reads record 0 and
    // shows #1.
    const Record action = undoActions[currentUndo++];
    replay(action, true);
    showOutput("Undo #" + std::to_string(currentUndo) + ": " + action["action"].toText());
    playSound("scrollMenu", 0.4);
}

void ChartingState::redo() {
    if (isMovingNotes || currentUndo < 1) return playSound("cancelMenu", 0.4);
    // Steps back to the record that was undone last. After two undos, currentUndo is 2, so this
    // takes record 1 and the message shows #2.
    const Record action = undoActions[--currentUndo];
    replay(action, false);
    showOutput("Redo #" + std::to_string(currentUndo + 1) + ": " + action["action"].toText());
    playSound("scrollMenu", 0.4);
}

void ChartingState::replay(const Record& action, bool isUndone) {
    const std::string kind = action["action"].toText();
    const Value data = action["data"];
    const auto notesOf = [&](const char* field) { return listOf<MetaNote>(data, field); };
    const auto eventsOf = [&](const char* field) { return listOf<EventMetaNote>(data, field); };
    if (kind == "Select Note") {
        selectNotes(notesOf(isUndone ? "old" : "current"));
    } else if (kind == "Move Note") {
        // A move is undone by taking out one set of sprites and putting in the other, so undo and
        // redo differ just in which set is which.
        actionRemoveNotes(notesOf(isUndone ? "movedNotes" : "originalNotes"),
                          eventsOf(isUndone ? "movedEvents" : "originalEvents"));
        actionPushNotes(notesOf(isUndone ? "originalNotes" : "movedNotes"),
                        eventsOf(isUndone ? "originalEvents" : "movedEvents"));
    } else if (kind == "Swap Section" || kind == "Mirror Notes") {
        // Undo and redo make the same call here, which relies on a second swap or mirror
        // cancelling the first.
        changeLanes(kind, notesOf("notes"));
    } else if ((kind == "Add Note") == isUndone) {
        // Taken when an added note is undone and when an edit of a remaining kind, such as a
        // deletion, is redone. The other two cases put the sprites back in.
        actionRemoveNotes(notesOf("notes"), eventsOf("events"));
    } else {
        actionPushNotes(notesOf("notes"), eventsOf("events"));
    }
}

// Selects the sprites that are still in the song, except for locked events.
void ChartingState::selectNotes(const Notes& sprites) {
    resetSelectedNotes();
    // A recorded sprite may have left the song since. Comparing addresses in a set keeps this fast
    // for large selections; locked events are left out of the set and so drop out of the
    // selection.
    std::unordered_set<const MetaNote*> present;
    for (const Ref<MetaNote>& note : notes) present.insert(note.get());
    if (!lockedEvents)
        for (const Ref<EventMetaNote>& event : events) present.insert(event.get());
    for (const Ref<MetaNote>& sprite : sprites)
        if (present.contains(sprite.get())) selectedNotes.push(sprite);
    onSelectNote();
}

void ChartingState::actionPushNotes(const Notes& someNotes, const Events& someEvents) {
    resetSelectedNotes();
    removeNotes(someNotes, someEvents); // so that no sprite is added twice
    // Walks over a copy, because updateRestored can call actionReplaceNotes, which writes into the
    // recorded lists, and someNotes may be one of them.
    for (const Ref<MetaNote>& note : someNotes.copy()) {
        note->songData.set(1, note->chartNoteData);
        const Ref<MetaNote> returned = updateRestored(note);
        notes.push(returned);
        selectedNotes.push(returned);
    }
    for (const Ref<EventMetaNote>& event : someEvents) {
        updateRestored(event);
        event->updateEventText();
        events.push(event);
        // Locked events come back into the song too, but stay unselected.
        if (!lockedEvents) selectedNotes.push(event);
    }
    isSelectedByEdit_ = true;
    softReloadNotes();
    onSelectNote();
    deselectIfOutOfView();
}

// Updates a sprite that comes back into the song: the zoom or the sprite's entry may have changed in the
// meantime. If the note's type has changed, returns a new sprite.
Ref<MetaNote> ChartingState::updateRestored(const Ref<MetaNote>& sprite) {
    const int section = sectionAt(sprite->strumTime);
    sprite->songData.set(0, sprite->strumTime);
    const ChartNote entry(sprite->songData);
    if (!sprite->isEvent && entry.type() != sprite->noteType()) {
        const Ref<MetaNote> rebuilt = createNote(sprite->songData, section);
        // Other records may still hold the old sprite. Without this swap, a later undo would look
        // for a sprite that is no longer in the song.
        actionReplaceNotes(sprite, rebuilt);
        return rebuilt;
    }
    if (!sprite->isEvent) sprite->sustainLength = entry.length();
    sprite->sizeSustain(stepCrochet(section), curZoom);
    positionNoteYOnTime(sprite, section);
    return sprite;
}

void ChartingState::actionRemoveNotes(const Notes& someNotes, const Events& someEvents) {
    removeNotes(someNotes, someEvents);
    for (const Ref<MetaNote>& note : someNotes) removeHighlight(*note);
    for (const Ref<EventMetaNote>& event : someEvents) removeHighlight(*event);
    softReloadNotes();
    onSelectNote();
}

// Looks through each list of each record, including the undone ones, because the same sprite can
// appear in several edits, for example added and then moved.
void ChartingState::actionReplaceNotes(const Ref<MetaNote>& old, const Ref<MetaNote>& replacement) {
    for (const Record& action : undoActions)
        action["data"].to<Record>().forEach([&](const std::string&, const Value& list) {
            if (const auto sprites = list.to<Notes>())
                if (const std::ptrdiff_t place = sprites.indexOf(old); place >= 0)
                    sprites.set(std::size_t(place), replacement);
        });
}
