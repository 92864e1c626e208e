// The part of PlayState that stops the song for the pause menu, other substates and editors.
#include "backend/BaseStage.h"
#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/Controls.h"
#include "backend/CustomFadeTransition.h"
#include "backend/DiscordClient.h"
#include "backend/KelvoCamera.h"
#include "flixel/FlxG.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/tweens/FlxTween.h"
#include "flixel/tweens/FlxTweenManager.h"
#include "flixel/util/FlxTimer.h"
#include "flixel/util/FlxTimerManager.h"
#include "hxvlc/flixel/FlxVideoSprite.h"
#include "kelvolua/HookAnswer.h"
#include "objects/HealthIcon.h"
#include "objects/StrumNote.h"
#include "objects/VideoSprite.h"
#include "states/PlayState.h"
#include "states/editors/CharacterEditorState.h"
#include "states/editors/ChartingState.h"
#include "states/editors/content/ExitConfirmationPrompt.h"
#include "states/enterSong.h"
#include "substates/PauseSubState.h"

// Pauses or resumes all unfinished timers and tweens.
static void setMotion(bool active) {
    FlxTimer::globalManager->forEach([active](const Ref<FlxTimer>& timer) {
        if (!timer->finished) timer->active = active;
    });
    FlxTween::globalManager->forEach([active](const Ref<FlxTween>& tween) {
        if (!tween->finished()) tween->active = active;
    });
}

void PlayState::openSubState(Ref<FlxSubState> subState) {
    stagesFunc([&](const Ref<BaseStage>& stage) { stage->openSubState(subState); });
    if (paused) {
        for (const Ref<FlxSound>& sound : {FlxG::sound->music, vocals, opponentVocals})
            if (sound) sound->pause();
        if (videoCutscene) videoCutscene->pause();
        setMotion(false);
    }
    MusicBeatState::openSubState(subState);
}

void PlayState::closeSubState() {
    MusicBeatState::closeSubState();
    stagesFunc([](const Ref<BaseStage>& stage) { stage->closeSubState(); });
    // After a fade-out, another screen follows, so the song stays paused.
    const Ref<CustomFadeTransition> fade = subState().as<CustomFadeTransition>();
    if (!paused || (fade && !fade->isTransIn)) return;
    if (FlxG::sound->music && !startingSong && canResync) resyncVocals();
    setMotion(true);
    paused = false;
    persistentUpdate = true;
    releaseReceptors(); // scripts may open substates without calling halt()
    if (canResumeVideo) videoSprite->resume();
    if (videoCutscene) videoCutscene->resume();
    scripts.call("onResume");
    resetRPC(startTimer && startTimer->finished);
}

// Shows the player's receptors as released, because key releases aren't noticed while the song is paused.
void PlayState::releaseReceptors() {
    if (cpuControlled) return;
    playerStrums->each<StrumNote>([](StrumNote& receptor) {
        const auto playing = receptor.animation->name();
        if (!playing || playing == "static") return;
        receptor.playAnim("static");
        receptor.resetAnim = 0;
    });
}

void PlayState::halt() {
    camGame->set_followLerp(0);
    persistentUpdate = false;
    persistentDraw = paused = true;
    videoSprite->pause();
    releaseReceptors();
}

void PlayState::openPauseMenu() {
    halt();
    openSubState(make<PauseSubState>());
    if (autoUpdateRPC) DiscordClient::changePresence(detailsPausedText, curSong, iconP2->getCharacter());
}

void PlayState::askBeforeLoss(const Function<void()>& leave) {
    if (!hasUnsavedEdits()) return leave();
    halt();
    ExitConfirmationPrompt::beforeExit(leave);
}

void PlayState::onFocus() {
    if (health() > 0 && !paused) resetRPC(Conductor::songPosition > 0);
    MusicBeatState::onFocus();
}

void PlayState::onFocusLost() {
    if (health() > 0 && !paused && autoUpdateRPC)
        DiscordClient::changePresence(detailsPausedText, curSong, iconP2->getCharacter());
    MusicBeatState::onFocusLost();
}

void PlayState::resetRPC(bool showTime) {
    if (!autoUpdateRPC) return;
    const double left = songLength - Conductor::songPosition - ClientPrefs::data->noteOffset;
    DiscordClient::changePresence(detailsText, curSong, iconP2->getCharacter(), showTime,
                                  showTime ? left : 0);
}

void PlayState::takeMenuKeys() {
    if (startedCountdown && canPause && controls()->PAUSE() &&
        scripts.call("onPause", nullptr, true) != HookAnswer::Stop)
        openPauseMenu();
    if (endingSong || inCutscene || !allowDebugKeys) return;
    if (controls()->justPressed("debug_1"))
        openChartEditor();
    else if (controls()->justPressed("debug_2"))
        openCharacterEditor();
}

// Stops the song before an editor opens.
void PlayState::haltForEditor() {
    canResync = persistentUpdate = false;
    camGame->set_followLerp(0);
    paused = true;
    videoSprite->pause();
    if (FlxG::sound->music) FlxG::sound->music->stop();
    for (const Ref<FlxSound>& voice : {vocals, opponentVocals})
        if (voice) voice->pause();
    DiscordClient::resetClientID();
}

void PlayState::openChartEditor() {
    haltForEditor();
    CurrentSong::chartingMode = true;
    DiscordClient::changePresence("Chart Editor", {}, {}, true);
    switchState(make<ChartingState>());
}

void PlayState::openCharacterEditor() {
    haltForEditor();
    switchState(make<CharacterEditorState>(CurrentSong::chart().player2()));
}
