#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "flixel/util/FlxSort.h"
#include "objects/Character.h"
#include "objects/HealthIcon.h"
#include "objects/Note.h"
#include "objects/SongCard.h"
#include "objects/StrumNote.h"
#include "states/PlayState.h"

#include <cmath>

// Those further away lie below, and holds below all arrows.
static int byLayer(int order, const Ref<Note>& a, const Ref<Note>& b) {
    if (a->isSustainNote != b->isSustainNote) return a->isSustainNote ? -1 : 1;
    return FlxSort::byY(order, a, b);
}

void PlayState::beatHit() {
    if (lastBeatHit >= curBeat) return;
    if (generatedMusic)
        notes->sortBy(&byLayer, ClientPrefs::data->downScroll ? FlxSort::ASCENDING : FlxSort::DESCENDING);
    for (const Ref<HealthIcon>& icon : {iconP1, iconP2}) {
        icon->scale.set(1.2, 1.2);
        icon->updateHitbox();
    }
    characterBopper(curBeat);
    if (hasMetadata && card && !card->isDestroyed()) {
        const double beat = card->data["card"].get("expandBeat").toFloat();
        if (beat > 0 && curBeat == beat) card->display();
    }
    MusicBeatState::beatHit();
    lastBeatHit = curBeat;
    setOnScripts("curBeat", curBeat);
    callOnScripts("onBeatHit");
}

void PlayState::characterBopper(int beat) {
    const auto bop = [&](const Ref<Character>& character, double interval) {
        if (!character || character->stunned || character->getAnimationName().starts_with("sing")) return;
        const int beats = int(std::clamp(std::floor(interval + 0.5), -1e9, 1e9));
        if (beats == 0 || beat % beats == 0) character->dance();
    };
    if (gf) bop(gf, double(gfSpeed) * gf->danceEveryNumBeats);
    for (const Ref<Character>& character : {boyfriend, dad})
        if (character) bop(character, character->danceEveryNumBeats);
}

void PlayState::checkEventNote() {
    if (isFiringEvents_) return;
    const struct Guard {
        explicit Guard(bool& flag) : flag(flag) { flag = true; }
        ~Guard() { flag = false; }
        bool& flag;
    } guard(isFiringEvents_);
    while (!eventNotes.empty()) {
        const Record event = eventNotes[0];
        const double time = event["strumTime"].toFloat();
        if (Conductor::songPosition < time) return;
        triggerEvent(event["event"].to<std::string>(), event["value1"].to<std::string>(),
                     event["value2"].to<std::string>(), time);
        // Whoever handles an event may have changed the queue.
        eventNotes.remove(event);
    }
}

void PlayState::clearNotesBefore(double time) {
    const auto isPast = [&](Note& note) {
        if (note.strumTime - 350 >= time) return false;
        note.set_active(false);
        note.set_visible(false);
        note.ignoreNote = true;
        return true;
    };
    const List<Ref<Note>> waiting = unspawnNotes.copy();
    unspawnNotes.clear();
    for (const Ref<Note>& note : waiting) {
        if (!note) continue;
        if (isPast(*note)) {
            note->kill();
            note->destroy();
        } else {
            unspawnNotes.push(note);
        }
    }
    notes->each<Note>([&](Note& note) {
        if (isPast(note)) invalidateNote(&note);
    });
    // Past events count, since they change what there is. Only zooms would all show at once.
    const List<Record> events = eventNotes.copy();
    eventNotes.clear();
    for (const Record& event : events)
        if (event["strumTime"].toFloat() >= time || event["event"] != Value("Add Camera Zoom"))
            eventNotes.push(event);
}

void PlayState::passNotes() {
    if (!startedCountdown) {
        notes->each<Note>([](Note& note) { note.canBeHit = note.wasGoodHit = false; });
        return;
    }
    const double beatLength = Conductor::calculateCrochet(CurrentSong::chart().bpm());
    const double speed = songSpeed() / playbackRate();
    // Hits and misses remove notes, also others than the one at hand.
    for (const Ref<FlxBasic>& member : notes->members.copy())
        if (member && member->alive()) passNote(static_cast<Note&>(*member), beatLength, speed);
}

void PlayState::passNote(Note& note, double beatLength, double speed) {
    const Ref<FlxTypedGroup>& side = note.mustPress ? playerStrums : opponentStrums;
    const Ref<StrumNote> receptor = side->at<StrumNote>(note.noteData);
    if (!receptor) return;
    note.followStrumNote(receptor, beatLength, speed);

    if (note.mustPress) {
        const bool isDue = note.isSustainNote || note.strumTime <= Conductor::songPosition;
        if (cpuControlled && !note.blockHit && note.canBeHit && isDue) goodNoteHit(&note);
    } else if (note.wasGoodHit && !note.hitByOpponent && !note.ignoreNote) {
        opponentNoteHit(&note);
    }
    if (!note.alive()) return;

    if (note.isSustainNote && receptor->sustainReduce) note.clipToStrumNote(receptor);
    if (Conductor::songPosition - note.strumTime <= noteKillOffset) return;
    const bool isLost = note.tooLate || !note.wasGoodHit;
    if (note.mustPress && !cpuControlled && !note.ignoreNote && !endingSong && isLost) noteMiss(&note);
    note.set_active(false);
    note.set_visible(false);
    invalidateNote(&note);
}
