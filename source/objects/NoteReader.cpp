#include "objects/NoteReader.h"

#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/CurrentSong.h"
#include "flixel/FlxG.h"
#include "flixel/math/FlxMath.h"
#include "objects/StrumNote.h"

#include <cmath>

namespace {
// In milliseconds. Without this limit, an absurdly high tempo would divide holds into millions of pieces.
constexpr double shortestPiece = 5;
// When a song has this many notes, further holds get no pieces. Otherwise, thousands of holds that are as
// long as the song would fill the memory.
constexpr std::size_t mostNotes = 500'000;
}

NoteReader::NoteReader(int columns, double playbackRate, double songEnd, double start)
    : columns_(columns), playbackRate_(playbackRate), songEnd_(songEnd), start_(start),
      isPixel_(CurrentSong::isPixelStage()), downScroll_(ClientPrefs::data->downScroll),
      middleScroll_(ClientPrefs::data->middleScroll), tempo_(Conductor::bpm()) {}

void NoteReader::read(const Section& section) {
    tempo_ = section.newTempo().value_or(tempo_);
    bool isFirst = true;
    for (const ChartNote entry : section.notes()) read(section, entry, std::exchange(isFirst, false));
}

List<Ref<Note>> NoteReader::finish() {
    std::erase_if(notes_, [](const Ref<Note>& note) { return note->isDestroyed(); });
    sortStably(notes_, [](const Ref<Note>& a, const Ref<Note>& b) { return a->strumTime < b->strumTime; });
    return List<Ref<Note>>(std::move(notes_));
}

void NoteReader::read(const Section& section, const ChartNote& entry, bool isFirst) {
    const double time = entry.time(), lane = entry.lane();
    // Older charts store events as notes with a negative lane.
    if (!std::isfinite(time) || !std::isfinite(lane) || lane < 0 || time < start_) return;
    const int column = int(std::fmod(lane, columns_));
    const bool isPlayers = lane < columns_;
    const auto type = entry.type();
    if (!isFirst) dropGhosts(time, column, isPlayers, type);

    const auto head = make<Note>(time, column, previous_);
    head->gfNote = section.gfSection() && isPlayers == section.mustHitSection();
    if (section.altAnim() && !isPlayers) head->animSuffix = "-alt";
    head->mustPress = isPlayers;
    head->sustainLength = entry.length();
    head->set_noteType(type);
    add(head, time);
    addHold(head, time);
    place(*head);
    if (type && !types.contains(*type)) types.push(*type);
    previous_ = head;
}

// Removes earlier notes with the same time, lane and type as the new note, because nobody can hit them
// separately.
void NoteReader::dropGhosts(double time, int column, bool isPlayers, const std::optional<std::string>& type) {
    const auto [first, last] = byTime_.equal_range(time);
    for (auto i = first; i != last;) {
        const Ref<Note> other = notes_[i->second];
        if (!other->isDestroyed() && other->noteData == column && other->mustPress == isPlayers &&
            other->noteType() == type) {
            // Also remove the pieces of its hold. Otherwise, they would be left without a start.
            for (const Ref<Note>& piece : other->tail()) piece->destroy();
            if (other->parent) other->parent->tail().remove(other);
            other->destroy();
            ++ghosts;
        }
        i = other->isDestroyed() ? byTime_.erase(i) : std::next(i);
    }
}

void NoteReader::addHold(const Ref<Note>& head, double time) {
    const double step = std::max(Conductor::calculateCrochet(tempo_) / 4, shortestPiece);
    const double count = std::min(FlxMath::round(head->sustainLength / step), songEnd_ / step);
    for (int k = 0; k < count && time + step * k < songEnd_ && notes_.size() < mostNotes; ++k) {
        const Ref<Note> previous = notes_.back();
        const auto piece = make<Note>(time + step * k, head->noteData, previous, true);
        piece->animSuffix = head->animSuffix;
        piece->mustPress = head->mustPress;
        piece->gfNote = head->gfNote;
        piece->set_noteType(head->noteType());
        piece->parent = head;
        piece->correctionOffset = head->height() / 2;
        if (previous->isSustainNote) stretch(*previous, step);
        if (!isPixel_ && downScroll_) piece->correctionOffset = 0;
        place(*piece);
        head->tail().push(piece);
        add(piece, time + step * k);
    }
}

// Scales a piece of a hold so that it reaches the next piece. Note::becomeHoldPiece() has already applied the
// other factors, and explains the formula.
void NoteReader::stretch(Note& piece, double step) const {
    double factor = 1 / playbackRate_;
    if (!isPixel_ && piece.frameHeight() > 0) factor *= double(Note::SUSTAIN_SIZE) / piece.frameHeight();
    piece.scale.set_y(piece.scale.y() * factor);
    piece.resizeByRatio(step / Conductor::stepCrochet);
}

void NoteReader::place(Note& note) const {
    if (note.mustPress)
        note.set_x(note.x() + FlxG::width / 2.);
    else if (middleScroll_)
        note.set_x(note.x() + StrumNote::middleScrollOffset(note.noteData));
}

void NoteReader::add(const Ref<Note>& note, double time) {
    note->scrollFactor.set(0, 0);
    byTime_.emplace(time, notes_.size());
    notes_.push_back(note);
}
