#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/Controls.h"
#include "backend/KelvoCamera.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/text/FlxText.h"
#include "flixel/util/FlxStringUtil.h"
#include "kelvolua/HookAnswer.h"
#include "objects/Bar.h"
#include "objects/Character.h"
#include "objects/Note.h"
#include "states/PlayState.h"

#include <cmath>
#include <numbers>

void PlayState::update(double elapsed) {
    bindFunctions();
    if (generatedMusic && !endingSong && !isCameraOnForcedPos) moveCameraSection();
    followCamera(elapsed);
    callOnScripts("onUpdate", {elapsed});
    MusicBeatState::update(elapsed);
    setOnScripts("curDecStep", curDecStep);
    setOnScripts("curDecBeat", curDecBeat);

    if (botplayTxt && botplayTxt->visible()) {
        botplaySine += 180 * elapsed;
        botplayTxt->set_alpha(1 - std::sin(std::numbers::pi * botplaySine / 180));
    }
    // On the way out the music is the menu's, and nothing may take the way back.
    if (!transitioning) takeMenuKeys();
    const Value most = healthBar->bounds["max"];
    if (!most.isNull() && health() > most.toFloat()) set_health(most.toFloat());
    updateIconsScale(elapsed);
    updateIconsPosition();

    if (!transitioning) moveClock(elapsed);
    if (startingSong) {
        if (!startedCountdown)
            Conductor::songPosition = Conductor::offset - Conductor::crochet * 5;
        else if (Conductor::songPosition >= Conductor::offset)
            startSong();
    } else if (!paused && updateTime) {
        showTime();
    }
    easeZoom(elapsed);
    if (!transitioning) runSong();

    setOnScripts("botPlay", cpuControlled);
    callOnScripts("onUpdatePost", {elapsed});
}

void PlayState::followCamera(double elapsed) {
    if (inCutscene || paused || freezeCamera) return camGame->set_followLerp(0);
    camGame->set_followLerp(cameraSpeed * 0.04 * playbackRate());
    const bool isIdle =
        !startingSong && !endingSong && boyfriend && boyfriend->getAnimationName().starts_with("idle");
    boyfriendIdleTime = isIdle ? boyfriendIdleTime + elapsed : 0;
    if (boyfriendIdleTime >= 0.15) boyfriendIdled = true;
}

void PlayState::takeMenuKeys() {
    if (startedCountdown && canPause && controls()->PAUSE() &&
        callOnScripts("onPause", nullptr, true) != HookAnswer::Stop)
        openPauseMenu();
    if (endingSong || inCutscene || !allowDebugKeys) return;
    if (controls()->justPressed("debug_1"))
        openChartEditor();
    else if (controls()->justPressed("debug_2"))
        openCharacterEditor();
}

void PlayState::moveClock(double elapsed) {
    if (!startedCountdown || paused) return;
    double& now = Conductor::songPosition;
    now += elapsed * 1000 * playbackRate();
    // A track that has ended is no clock, but notes may still be due.
    if (now < Conductor::offset || !FlxG::sound->music || finishTimer || endingSong) return;
    const double target = FlxG::sound->music->time() + Conductor::offset;
    now = target + (now - target) * std::exp(-5 * elapsed);
    const double behind = target - now;
    if (std::abs(behind) > 1000 * playbackRate()) now += behind > 0 ? 1000 : -1000;
}

void PlayState::showTime() {
    const double now = std::max(0., Conductor::songPosition - ClientPrefs::data->noteOffset);
    songPercent = now / songLength;
    const std::string& type = ClientPrefs::data->timeBarType;
    if (type == "Song Name") return;
    const double shown = type == "Time Elapsed" ? now : songLength - now;
    timeTxt->set_text(FlxStringUtil::formatTime(std::max(0., std::floor(shown / 1000))));
}

void PlayState::easeZoom(double elapsed) {
    if (!camZooming) return;
    const double rest = std::exp(-elapsed * 3.125 * camZoomingDecay * playbackRate());
    camGame->set_zoom(defaultCamZoom + (camGame->zoom() - defaultCamZoom) * rest);
    camHUD->set_zoom(1 + (camHUD->zoom() - 1) * rest);
}

void PlayState::runSong() {
    const bool isUnderWay = startedCountdown && !endingSong && !inCutscene;
    if (isUnderWay && canReset && !ClientPrefs::data->noReset && controls()->RESET()) {
        set_health(0);
        trace("RESET = True");
    }
    doDeathCheck();
    spawnNotes();
    if (generatedMusic) {
        // What has gone by behind a film or talk wasn't missed.
        if (std::exchange(wasInCutscene_, inCutscene) && !inCutscene)
            clearNotesBefore(Conductor::songPosition);
        if (!inCutscene) {
            if (cpuControlled)
                playerDance();
            else if (!paused) // or a hold would light its receptor again under the pause menu
                keysCheck();
            passNotes();
        }
        checkEventNote();
    }
    if (isUnderWay && !startingSong && !paused && FlxG::keys->justPressed(FlxKey::TWO)) {
        setSongTime(Conductor::songPosition + 10000);
        clearNotesBefore(Conductor::songPosition);
    }
}

void PlayState::spawnNotes() {
    // A script may have put null there.
    while (!unspawnNotes.empty() && !unspawnNotes[0]) unspawnNotes.removeAt(0);
    if (unspawnNotes.empty()) return;
    double ahead = spawnTime * playbackRate();
    if (songSpeed() < 1) ahead /= songSpeed();
    const double ownSpeed = unspawnNotes[0]->multSpeed();
    if (ownSpeed > 0 && ownSpeed < 1) ahead /= ownSpeed;

    for (std::size_t i = 0; i < unspawnNotes.size(); ++i) {
        const Ref<Note> note = unspawnNotes[i];
        if (!note || note->strumTime - Conductor::songPosition >= ahead) break;
        notes->insert(0, note);
        note->spawned = true;
        callOnLuas("onSpawnNote", {notes->members.indexOf(note), note->noteData, note->noteType(),
                                   note->isSustainNote, note->strumTime});
        callOnHScript("onSpawnNote", {note});
        if (unspawnNotes[i] != note) break; // a script has changed the list: the rest comes next time
    }
    // All at once, since moving up the rest takes long.
    std::size_t spawned = 0;
    while (spawned < unspawnNotes.size() && unspawnNotes[spawned] && unspawnNotes[spawned]->spawned)
        ++spawned;
    unspawnNotes.data()->removeAt(0, spawned);
}
