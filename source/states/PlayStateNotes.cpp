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
#include "objects/NoteReader.h"
#include "objects/StrumNote.h"
#include "states/PlayState.h"

#include <cmath>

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
    queueEvents(Chart(Song::findChart("events", songName))); // those of all its charts

    NoteReader reader(totalColumns, playbackRate(), inst->length());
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

void PlayState::generateStaticArrows(int player) {
    for (int lane = 0; lane < 4; ++lane) {
        const Ref<StrumNote> receptor = StrumNote::inRow(lane, player);
        if (!CurrentSong::isStoryMode && !skipArrowStartTween) {
            const double alpha = receptor->alpha();
            receptor->set_alpha(0);
            FlxTween::tween(receptor, {{"alpha", alpha}}, 1,
                            {.ease = FlxEase::circOut, .startDelay = 0.5 + 0.2 * lane});
        }
        (player == 1 ? playerStrums : opponentStrums)->add(receptor);
        strumLineNotes->add(receptor);
    }
}
