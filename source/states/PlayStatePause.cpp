#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/DiscordClient.h"
#include "backend/KelvoCamera.h"
#include "backend/Screens.h"
#include "flixel/FlxG.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "hxvlc/flixel/FlxVideoSprite.h"
#include "objects/HealthIcon.h"
#include "objects/StrumNote.h"
#include "states/ErrorState.h"
#include "states/FreeplayState.h"
#include "states/MainMenuState.h"
#include "states/PlayState.h"
#include "substates/PauseSubState.h"

void PlayState::openPauseMenu() {
    camGame->set_followLerp(0);
    persistentUpdate = false;
    persistentDraw = paused = true;
    videoSprite->pause();
    // No key is shown held meanwhile.
    if (!cpuControlled)
        playerStrums->each<StrumNote>([](StrumNote& receptor) {
            const auto playing = receptor.animation->name();
            if (!playing || playing == "static") return;
            receptor.playAnim("static");
            receptor.resetAnim = 0;
        });
    openSubState(make<PauseSubState>());
    if (autoUpdateRPC) DiscordClient::changePresence(detailsPausedText, curSong, iconP2->getCharacter());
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

// What an editor takes over from stands still.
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

bool PlayState::openChartEditor() {
    const char* const editor = "states.editors.ChartingState";
    if (Screens::has(editor)) {
        haltForEditor();
        chartingMode = true;
        DiscordClient::changePresence("Chart Editor", {}, {}, true);
    }
    return Screens::open(editor);
}

bool PlayState::openCharacterEditor() {
    const char* const editor = "states.editors.CharacterEditorState";
    if (Screens::has(editor)) haltForEditor();
    return Screens::open(editor, {CurrentSong::chart().player2()});
}

// For a song that can't be played at all. It leads back to where the song came from.
void PlayState::leaveWithError(const std::string& message) {
    const auto leave = [] {
        if (chartingMode && Screens::open("states.editors.ChartingState")) return;
        if (CurrentSong::isStoryMode)
            MusicBeatState::switchState(make<MainMenuState>());
        else
            MusicBeatState::switchState(make<FreeplayState>());
    };
    transitioning = true;
    FlxTransitionableState::skipNextTransIn = true; // there is nothing yet to fade out
    MusicBeatState::switchState(make<ErrorState>(message, leave, leave));
}
