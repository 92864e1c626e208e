// The part of PlayState that leaves the song: at its end, after the player's death, and after errors.
#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/CoolUtil.h"
#include "backend/Difficulty.h"
#include "backend/DiscordClient.h"
#include "backend/Highscore.h"
#include "backend/Song.h"
#include "backend/WeekData.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/text/FlxText.h"
#include "flixel/tweens/FlxTween.h"
#include "flixel/tweens/FlxTweenManager.h"
#include "flixel/util/FlxSave.h"
#include "flixel/util/FlxTimer.h"
#include "flixel/util/FlxTimerManager.h"
#include "hxvlc/flixel/FlxVideoSprite.h"
#include "kelvolua/HookAnswer.h"
#include "objects/Bar.h"
#include "objects/Character.h"
#include "objects/HealthIcon.h"
#include "objects/Note.h"
#include "states/ErrorState.h"
#include "states/MainMenuState.h"
#include "states/PlayState.h"
#include "states/editors/ChartingState.h"
#include "states/enterSong.h"
#include "substates/GameOverSubstate.h"

#include <cmath>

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

bool PlayState::endSong() {
    // Check the health only once: if there is an outro, this function is called again after it.
    if (!startingSong && !endingSong) {
        if (!inCutscene) penaliseUnhitNotes(); // notes that pass during a video or dialogue aren't missed
        if (doDeathCheck()) return false;
    }
    timeBar->set_visible(false);
    timeTxt->set_visible(false);
    endingSong = true;
    canPause = camZooming = inCutscene = updateTime = false;
    CurrentSong::resetRetryState();
    videoSprite->pause();
    if (scripts.call("onEndSong", nullptr, true) == HookAnswer::Stop || transitioning) return true;

    const double percent = std::isfinite(ratingPercent) ? ratingPercent : 0;
    Highscore::saveScore(Song::loadedSongName, songScore, CurrentSong::storyDifficulty, percent);
    set_playbackRate(1);
    if (CurrentSong::chartingMode) {
        openChartEditor();
        return false;
    }
    if (!CurrentSong::isStoryMode) {
        trace("WENT BACK TO FREEPLAY??");
        leaveSong();
    } else if (!playNextSong()) {
        finishStory();
    }
    canResync = false;
    transitioning = true;
    return true;
}

// Reduces the health for notes that weren't hit when the song ended.
void PlayState::penaliseUnhitNotes() {
    const double end = songLength - Conductor::safeZoneOffset;
    int rest = 0;
    eachNote([&](const Note& note) { rest += note.strumTime < end && !note.wasGoodHit; });
    if (rest > 0) set_health(health() - 0.05 * healthLoss * rest);
}

// Starts the next song of the story. Returns false if there is none.
bool PlayState::playNextSong() {
    CurrentSong::campaignScore += songScore;
    CurrentSong::campaignMisses += songMisses;
    const List<std::string> songs = CurrentSong::storyPlaylist;
    if (!songs.empty()) songs.removeAt(0);
    // Skip empty names: a list that was written by hand may end with a comma.
    while (!songs.empty() && CoolUtil::trim(songs[0]).empty()) songs.removeAt(0);
    if (songs.empty()) return false;

    const std::string next = CoolUtil::trim(songs[0]);
    if (!Difficulty::hasChart(next, Difficulty::getFilePath()))
        CurrentSong::storyDifficulty = Difficulty::chooseForStory(next);
    const std::string ending = Difficulty::getFilePath(CurrentSong::storyDifficulty);
    trace("LOADING NEXT SONG");
    trace(next + ending);
    try {
        Song::loadChart(next, ending);
    } catch (const std::exception& error) {
        MusicBeatState::switchState(make<ErrorState>(error.what(), &leaveSong, &leaveSong));
        return true;
    }
    // The next song takes over `camFollow`. Remove it from this screen, which would otherwise destroy it.
    CurrentSong::prevCamFollow = camFollow;
    remove(camFollow, true);
    if (FlxG::sound->music) FlxG::sound->music->stop();
    enterSong();
    return true;
}

void PlayState::finishStory() {
    leaveSong();
    const bool isHelped = ClientPrefs::getGameplaySetting("practice").toBool() ||
                          ClientPrefs::getGameplaySetting("botplay").toBool();
    const std::string week = WeekData::weeksList[CurrentSong::storyWeek];
    if (isHelped || week.empty()) return;
    MainMenuState::weekCompleted.set(week, true);
    if (const auto file = WeekData::getWeekFileName())
        Highscore::saveWeekScore(*file, CurrentSong::campaignScore, CurrentSong::storyDifficulty);
    FlxG::save->data.set("weekCompleted", MainMenuState::weekCompleted);
    FlxG::save->flush();
}

bool PlayState::doDeathCheck(bool skipHealthCheck) {
    const bool isDying = (skipHealthCheck && instakillOnMiss) || health() <= 0;
    if (!isDying || practiceMode || isDead || gameOverTimer) return false;
    if (scripts.call("onGameOver", nullptr, true) == HookAnswer::Stop) return false;

    FlxG::animationTimeScale = 1;
    if (boyfriend) boyfriend->stunned = true;
    ++CurrentSong::deathCounter;
    paused = true;
    canResync = canPause = false;
    videoSprite->pause();
    if (FlxG::sound->music) FlxG::sound->music->onComplete = nullptr; // its end must not save the score
    persistentUpdate = persistentDraw = false;
    FlxTimer::globalManager->clear();
    FlxTween::globalManager->clear();
    FlxG::camera->setFilters(nullptr);

    const Ref<PlayState> self = this;
    const auto openGameOver = [self] {
        for (const Ref<FlxSound>& sound : {self->vocals, self->opponentVocals, FlxG::sound->music})
            if (sound) sound->stop();
        self->openSubState(make<GameOverSubstate>());
        self->gameOverTimer = nullptr;
    };
    if (GameOverSubstate::deathDelay > 0)
        gameOverTimer = FlxTimer::wait(GameOverSubstate::deathDelay, openGameOver);
    else
        openGameOver();

    if (autoUpdateRPC)
        DiscordClient::changePresence("Game Over - " + detailsText, CurrentSong::chart().song(),
                                      iconP2->getCharacter());
    return isDead = true;
}

// Shows an error if the song can't be played. From there, the player returns to the chart editor or the menu.
void PlayState::leaveWithError(const std::string& message) {
    const auto leave = [] {
        if (CurrentSong::chartingMode)
            switchState(make<ChartingState>());
        else
            leaveSong();
    };
    transitioning = true;
    FlxTransitionableState::skipNextTransIn = true; // nothing is visible yet that could fade out
    MusicBeatState::switchState(make<ErrorState>(message, leave, leave));
}
