/*
 * Opens and leaves a song, and protects chart edits that haven't been kept anywhere. enterSong()
 * needs the chart to be in CurrentSong::SONG already, and sets the stage's directory before it
 * prepares the loading.
 */
#include "states/enterSong.h"

#include "backend/CurrentSong.h"
#include "backend/DiscordClient.h"
#include "backend/Mods.h"
#include "backend/Song.h"
#include "backend/StageData.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "states/FreeplayState.h"
#include "states/LoadingState.h"
#include "states/MainMenuState.h"
#include "states/PlayState.h"
#include "states/editors/content/ExitConfirmationPrompt.h"

void enterSong() {
    StageData::loadDirectory(CurrentSong::SONG);
    LoadingState::prepareToSong();
    MusicBeatState::switchState(LoadingState::getNextState(make<PlayState>(), true));
}

bool hasUnsavedEdits() { return CurrentSong::chartingMode && Song::kept == Song::Kept::Nowhere; }

void guardUnsavedEdits() {
    // A question that is already installed, such as an editor's own, isn't replaced.
    if (!hasUnsavedEdits() || FlxG::game->mayClose) return;
    FlxG::game->mayClose = [] {
        ExitConfirmationPrompt::beforeExit([] { FlxG::game->close(); });
        // Returning false keeps the window open for now. The prompt's callback closes it later.
        return false;
    };
}

void leaveSong() {
    CurrentSong::end();
    Mods::loadTopMod();
    DiscordClient::resetClientID();
    // The story mode flag decides between the two menus: the main menu for a story week, otherwise
    // Freeplay.
    if (CurrentSong::isStoryMode)
        MusicBeatState::switchState(make<MainMenuState>());
    else
        MusicBeatState::switchState(make<FreeplayState>());
    playMenuMusic();
}
