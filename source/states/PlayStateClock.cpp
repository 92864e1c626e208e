#include "backend/BaseStage.h"
#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/DiscordClient.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/text/FlxText.h"
#include "flixel/tweens/FlxTween.h"
#include "flixel/util/FlxSave.h"
#include "flixel/util/FlxTimer.h"
#include "kelvolua/HookAnswer.h"
#include "objects/Bar.h"
#include "objects/HealthIcon.h"
#include "objects/Note.h"
#include "objects/SongCard.h"
#include "objects/StrumNote.h"
#include "states/PlayState.h"

#include <cmath>

bool PlayState::startCountdown() {
    if (startedCountdown) {
        callOnScripts("onStartCountdown");
        return false;
    }
    seenCutscene = true;
    inCutscene = false;
    const std::string answer = callOnScripts("onStartCountdown", nullptr, true);
    // A script may have called this meanwhile.
    if (answer == HookAnswer::Stop || startedCountdown) return true;

    if (skipCountdown || startOnTime > 0) skipArrowStartTween = true;
    canPause = true;
    generateStaticArrows(0);
    generateStaticArrows(1);
    const auto publish = [&](const Ref<FlxTypedGroup>& receptors, const std::string& variable) {
        for (int lane = 0; lane < receptors->length(); ++lane) {
            const Ref<StrumNote> receptor = receptors->at<StrumNote>(lane);
            setOnScripts(variable + "X" + std::to_string(lane), receptor->x());
            setOnScripts(variable + "Y" + std::to_string(lane), receptor->y());
        }
    };
    publish(playerStrums, "defaultPlayerStrum");
    publish(opponentStrums, "defaultOpponentStrum");

    startedCountdown = true;
    Conductor::songPosition = Conductor::offset - Conductor::crochet * 5;
    setOnScripts("startedCountdown", true);
    callOnScripts("onCountdownStarted");

    // The tracks sound with startSong(), which the next frame calls when the clock is there already.
    if (startOnTime > 0) {
        clearNotesBefore(startOnTime);
        Conductor::songPosition = startOnTime - 350;
    } else if (skipCountdown) {
        Conductor::songPosition = 0;
    } else {
        moveCameraSection();
        startTimer = make<FlxTimer>();
        const Ref<PlayState> self = this;
        startTimer->start(
            Conductor::crochet / 1000 / playbackRate(),
            [self](const Ref<FlxTimer>& timer) {
                self->tickCountdown(timer->elapsedLoops() - 1, timer->loopsLeft());
            },
            5);
    }
    return true;
}

void PlayState::startSong() {
    startingSong = false;
    FlxSave::isDelayed = true;
    const Ref<PlayState> self = this;
    FlxG::sound->playMusic(inst->sound(), 1, false);
    const Ref<FlxSound> music = FlxG::sound->music;
    music->onComplete = [self] { self->finishSong(); };
    setSongTime(std::max(0., startOnTime - 500) + Conductor::offset);
    startOnTime = 0;
    if (paused)
        for (const Ref<FlxSound>& track : {music, vocals, opponentVocals}) track->pause();

    stagesFunc([](const Ref<BaseStage>& stage) { stage->startSong(); });
    songLength = music->length();
    for (const Ref<FlxSprite>& part : {Ref<FlxSprite>(timeBar), Ref<FlxSprite>(timeTxt)})
        FlxTween::tween(part, {{"alpha", 1.0}}, 0.5, {.ease = FlxEase::circOut});
    const Value cardBeat = hasMetadata && card ? card->data["card"].get("expandBeat") : Value();
    if (!cardBeat.isNull() && cardBeat.toFloat() == 0) card->display();

    if (autoUpdateRPC)
        DiscordClient::changePresence(detailsText, curSong, iconP2->getCharacter(), true, songLength);
    setOnScripts("songLength", songLength);
    callOnScripts("onSongStart");
}

void PlayState::finishSong(bool ignoreNoteOffset) {
    updateTime = false;
    if (FlxG::sound->music) FlxG::sound->music->set_volume(0);
    for (const Ref<FlxSound>& voice : {vocals, opponentVocals}) {
        voice->set_volume(0);
        voice->pause();
    }
    const double delay = ignoreNoteOffset ? 0 : ClientPrefs::data->noteOffset / 1000.;
    if (delay <= 0) return endCallback();
    const Ref<PlayState> self = this;
    finishTimer = FlxTimer::wait(delay, [self] { self->endCallback(); });
}

void PlayState::playTrack(const Ref<FlxSound>& track, double time) {
    track->set_time(time);
    track->set_pitch(playbackRate());
    track->play();
}

void PlayState::setSongTime(double time) {
    const Ref<FlxSound> music = FlxG::sound->music;
    if (music) {
        for (const Ref<FlxSound>& track : {music, vocals, opponentVocals}) track->pause();
        playTrack(music, time - Conductor::offset);
        for (const Ref<FlxSound>& voice : {vocals, opponentVocals})
            if (Conductor::songPosition < voice->length()) playTrack(voice, time - Conductor::offset);
    }
    Conductor::songPosition = time;
}

void PlayState::resyncVocals() {
    const Ref<FlxSound> music = FlxG::sound->music;
    if (finishTimer || !music) return;
    trace("resynced vocals at " + std::to_string(int(std::floor(Conductor::songPosition))));
    music->set_pitch(playbackRate());
    music->play();
    const double time = music->time();
    Conductor::songPosition = time + Conductor::offset;
    for (const Ref<FlxSound>& voice : {vocals, opponentVocals}) {
        if (time < voice->length())
            playTrack(voice, time);
        else
            voice->pause();
    }
}

// Holds keep their length in time.
void PlayState::stretchHolds(double ratio) {
    if (ratio != 1) eachNote([ratio](Note& note) { note.resizeByRatio(ratio); });
}

double PlayState::set_playbackRate(double rate) {
    if (!std::isfinite(rate) || rate <= 0) return playbackRate_;
    if (generatedMusic) {
        for (const Ref<FlxSound>& track : {FlxG::sound->music, vocals, opponentVocals})
            if (track) track->set_pitch(rate);
        stretchHolds(playbackRate_ / rate);
    }
    CurrentSong::playbackRate = playbackRate_ = rate;
    FlxG::animationTimeScale = rate;
    Conductor::safeZoneOffset = ClientPrefs::data->safeFrames / 60 * 1000 * rate;
    setOnScripts("playbackRate", rate);
    return rate;
}

double PlayState::set_songSpeed(double speed) {
    if (!std::isfinite(speed) || speed <= 0) return songSpeed_;
    if (generatedMusic) stretchHolds(speed / songSpeed_);
    CurrentSong::songSpeed = songSpeed_ = speed;
    noteKillOffset = std::max(Conductor::stepCrochet, 350 / speed * playbackRate_);
    return speed;
}
