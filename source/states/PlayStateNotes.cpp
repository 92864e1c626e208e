#include "backend/BaseStage.h"
#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/HiddenSongs.h"
#include "backend/Paths.h"
#include "backend/Song.h"
#include "core/Log.h"
#include "core/Numbers.h"
#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "flixel/math/FlxMath.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/tweens/FlxTween.h"
#include "flixel/util/FlxSave.h"
#include "kelvolua/HookAnswer.h"
#include "objects/Character.h"
#include "objects/Note.h"
#include "objects/StrumNote.h"
#include "states/PlayState.h"

#include <cmath>

namespace {
// The events that a song keeps apart from its charts; few have any.
Record eventsFile(const std::string& song) {
    try {
        return Song::getChart("events", song);
    } catch (const std::exception&) {
        return nullptr;
    }
}

// Where the opponent's lanes go when the player's stand in the middle.
double asideOfMiddle(int lane) { return 310 + (lane > 1 ? FlxG::width / 2. + 25 : 0); }

// Turns the notes of a chart, section by section, into those that come down the screen.
class NoteReader {
    // Milliseconds, less than a frame takes. An absurd tempo would cut holds into millions of pieces.
    static constexpr double shortestPiece = 5;
    // With so many notes, holds get no more pieces: thousands that last for the whole song would fill the
    // memory.
    static constexpr std::size_t mostNotes = 500'000;

public:
    // Holds end with the song at the latest.
    NoteReader(const PlayState& song, double songEnd) : song_(song), songEnd_(songEnd) {}

    void read(const Section& section) {
        tempo_ = section.newTempo().value_or(tempo_);
        bool isFirst = true;
        for (const ChartNote entry : section.notes()) read(section, entry, std::exchange(isFirst, false));
    }

    // All notes in the order of their times, a head before its hold.
    List<Ref<Note>> finish() {
        std::erase_if(notes_, [](const Ref<Note>& note) { return note->isDestroyed(); });
        sortStably(notes_,
                   [](const Ref<Note>& a, const Ref<Note>& b) { return a->strumTime < b->strumTime; });
        return List<Ref<Note>>(std::move(notes_));
    }

    List<std::string> types;
    int ghosts = 0;

private:
    void read(const Section& section, const ChartNote& entry, bool isFirst) {
        const double time = entry.time(), lane = entry.lane();
        // Older charts keep events below lane 0.
        if (!std::isfinite(time) || !std::isfinite(lane) || lane < 0) return;
        const int column = int(std::fmod(lane, song_.totalColumns));
        const bool isPlayers = lane < song_.totalColumns;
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

    // What lies exactly under the new note can't be hit apart from it.
    void dropGhosts(double time, int column, bool isPlayers, const std::optional<std::string>& type) {
        const auto [first, last] = byTime_.equal_range(time);
        for (auto i = first; i != last;) {
            const Ref<Note> other = notes_[i->second];
            if (!other->isDestroyed() && other->noteData == column && other->mustPress == isPlayers &&
                other->noteType() == type) {
                // Pieces without their head would be misses that nobody can avoid.
                for (const Ref<Note>& piece : other->tail()) piece->destroy();
                if (other->parent) other->parent->tail().remove(other);
                other->destroy();
                ++ghosts;
            }
            i = other->isDestroyed() ? byTime_.erase(i) : std::next(i);
        }
    }

    void addHold(const Ref<Note>& head, double time) {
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

    // So that the pieces of a hold join.
    void stretch(Note& piece, double step) const {
        double factor = 1 / song_.playbackRate();
        if (!isPixel_ && piece.frameHeight() > 0) factor *= double(Note::SUSTAIN_SIZE) / piece.frameHeight();
        piece.scale.set_y(piece.scale.y() * factor);
        piece.resizeByRatio(step / Conductor::stepCrochet);
    }

    void place(Note& note) const {
        if (note.mustPress)
            note.set_x(note.x() + FlxG::width / 2.);
        else if (middleScroll_)
            note.set_x(note.x() + asideOfMiddle(note.noteData));
    }

    void add(const Ref<Note>& note, double time) {
        note->scrollFactor.set(0, 0);
        byTime_.emplace(time, notes_.size());
        notes_.push_back(note);
    }

    const PlayState& song_;
    const double songEnd_;
    const bool isPixel_ = CurrentSong::isPixelStage();
    const bool downScroll_ = ClientPrefs::data->downScroll, middleScroll_ = ClientPrefs::data->middleScroll;
    double tempo_ = Conductor::bpm();
    Ref<Note> previous_;
    std::vector<Ref<Note>> notes_;
    std::unordered_multimap<double, std::size_t> byTime_; // by the time in the chart
};
}

void PlayState::generateSong() {
    const Chart chart = CurrentSong::chart();
    const double speed = chart.speed();
    const double chosenSpeed = ClientPrefs::getGameplaySetting("scrollspeed").toFloat();
    songSpeedType = ClientPrefs::getGameplaySetting("scrolltype").to<std::string>();
    set_songSpeed(speed);
    if (songSpeedType == "multiplicative") set_songSpeed(speed * chosenSpeed);
    if (songSpeedType == "constant") set_songSpeed(chosenSpeed);

    Conductor::set_bpm(chart.bpm());
    curSong = chart.song();
    for (const HiddenSong& song : hiddenSongs)
        if (song.is(curSong)) FlxG::save->data.set(song.flag, true);
    loadTracks();
    notes = make<FlxTypedGroup>();
    noteGroup->add(notes);

    const auto queueEvents = [&](const Chart& source) {
        for (const ChartEvent event : source.events())
            for (int i = 0; i < int(event.actions().size()); ++i) makeEvent(event.data, i);
    };
    queueEvents(Chart(eventsFile(songName)));

    NoteReader reader(*this, inst->length());
    for (const Section section : chart.sections()) reader.read(section);
    unspawnNotes = reader.finish();
    noteTypes = reader.types;
    trace("[\"" + upperCase(curSong) +
          "\" CHART INFO]: Ghost Notes Cleared: " + std::to_string(reader.ghosts));

    queueEvents(chart);
    generatedMusic = true;
}

void PlayState::eachNote(const std::function<void(Note&)>& visit) const {
    notes->each<Note>(visit);
    if (!unspawnNotes) return;
    for (const Ref<Note>& note : unspawnNotes)
        if (note) visit(*note);
}

void PlayState::dropWaitingNotes() {
    const List<Ref<Note>> waiting = std::exchange(unspawnNotes, {});
    if (!waiting) return;
    for (const Ref<Note>& note : waiting)
        if (note) note->destroy();
}

void PlayState::loadTracks() {
    vocals = make<FlxSound>();
    opponentVocals = make<FlxSound>();
    inst = make<FlxSound>();
    if (CurrentSong::chart().needsVoices()) {
        const auto track = [&](const Ref<Character>& singer, const char* side) {
            const bool isNamed = singer && !singer->vocalsFile.empty();
            return Paths::voices(curSong, isNamed ? singer->vocalsFile : side);
        };
        const Ref<Sound> players = track(boyfriend, "Player");
        vocals->loadEmbedded(players ? players : Paths::voices(curSong));
        opponentVocals->loadEmbedded(track(dad, "Opponent"));
    }
    try {
        inst->loadEmbedded(Song::music(curSong));
    } catch (const std::exception& error) {
        leaveWithError(error.what());
    }
    for (const Ref<FlxSound>& sound : {vocals, opponentVocals, inst}) {
        sound->set_pitch(playbackRate());
        FlxG::sound->list->add(sound);
    }
}

void PlayState::makeEvent(const Value& entry, int index) {
    const ChartEvent timed(entry);
    const ChartAction action = timed.actions()[index];
    Record event;
    event.set("strumTime", timed.time() + ClientPrefs::data->noteOffset);
    event.set("event", action.name());
    event.set("value1", action.value1());
    event.set("value2", action.value2());
    eventNotes.push(event);
    eventPushed(event);
    callOnScripts("onEventPushed", {event["event"], event["value1"].to<std::string>(),
                                    event["value2"].to<std::string>(), event["strumTime"]});
}

void PlayState::eventPushed(const Record& event) {
    eventPushedUnique(event);
    const std::string name = event["event"].to<std::string>();
    if (eventsPushed.contains(name)) return;
    stagesFunc([&](const Ref<BaseStage>& stage) { stage->eventPushed(event); });
    eventsPushed.push(name);
}

void PlayState::eventPushedUnique(const Record& event) {
    const std::string name = event["event"].to<std::string>();
    const std::string value1 = event["value1"].to<std::string>();
    if (name == "Change Character") addCharacterToList(event["value2"].to<std::string>(), sideOf(value1));
    if (name == "Play Sound") Paths::sound(value1);
    stagesFunc([&](const Ref<BaseStage>& stage) { stage->eventPushedUnique(event); });
}

double PlayState::eventEarlyTrigger(const Record& event) {
    const std::string answer = callOnScripts(
        "eventEarlyTrigger", {event["event"], event["value1"], event["value2"], event["strumTime"]}, true,
        nullptr, {0, HookAnswer::Continue});
    const double time = parseFloat(answer);
    if (!std::isnan(time) && time != 0) return time;
    return event["event"] == Value("Kill Henchmen") ? 280 : 0;
}

int PlayState::sortByTime(const Value& a, const Value& b) {
    const double first = a.get("strumTime").toFloat(), second = b.get("strumTime").toFloat();
    return first < second ? -1 : first > second ? 1 : 0;
}

int PlayState::sortHitNotes(const Ref<Note>& a, const Ref<Note>& b) {
    if (a->lowPriority != b->lowPriority) return a->lowPriority ? 1 : -1;
    return a->strumTime < b->strumTime ? -1 : a->strumTime > b->strumTime ? 1 : 0;
}

void PlayState::generateStaticArrows(int player) {
    const auto& settings = *ClientPrefs::data;
    const int left = settings.middleScroll ? CurrentSong::STRUM_X_MIDDLESCROLL : CurrentSong::STRUM_X;
    const int top = settings.downScroll ? FlxG::height - 150 : 50;
    double alpha = 1;
    if (player < 1) alpha = !settings.opponentStrums ? 0 : settings.middleScroll ? 0.35 : 1;

    for (int lane = 0; lane < 4; ++lane) {
        const auto receptor = make<StrumNote>(left, top, lane, player);
        receptor->downScroll = settings.downScroll;
        if (CurrentSong::isStoryMode || skipArrowStartTween) {
            receptor->set_alpha(alpha);
        } else {
            receptor->set_alpha(0);
            FlxTween::tween(receptor, {{"alpha", alpha}}, 1,
                            {.ease = FlxEase::circOut, .startDelay = 0.5 + 0.2 * lane});
        }
        if (player < 1 && settings.middleScroll) receptor->set_x(receptor->x() + asideOfMiddle(lane));
        (player == 1 ? playerStrums : opponentStrums)->add(receptor);
        strumLineNotes->add(receptor);
        receptor->playerPosition();
    }
}
