// Lua functions for score, health and events, for loading files in advance, and for starting, ending and
// leaving songs.
#include "backend/Conductor.h"
#include "backend/Difficulty.h"
#include "backend/Paths.h"
#include "backend/Song.h"
#include "core/Unicode.h"
#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "kelvolua/LuaFunctions.h"
#include "states/PlayState.h"
#include "states/enterSong.h"
#include "substates/PauseSubState.h"

namespace {
PlayState& song() { return *PlayState::instance; }

template<int PlayState::*counter> void addTo(int amount) {
    song().*counter += amount;
    song().RecalculateRating();
}
template<int PlayState::*counter> void setTo(int value) {
    song().*counter = value;
    song().RecalculateRating();
}

void setHealth(double value) { song().set_health(value); }
void addHealth(double amount) { song().set_health(song().health() + amount); }
double getHealth() { return song().health(); }

// These functions set values that the next hit or miss replaces.
void setRatingPercent(double percent) {
    song().ratingPercent = percent;
    song().scripts.set("rating", percent);
}
void setRatingName(const std::string& name) {
    song().ratingName = name;
    song().scripts.set("ratingName", name);
}
void setRatingFC(const std::string& label) {
    song().ratingFC = label;
    song().scripts.set("ratingFC", label);
}
void updateScoreText() { Value(song().updateScoreText)(); }

void addCharacterToList(const std::string& name, const std::string& role) {
    const std::string word = lowerCase(role);
    song().addCharacterToList(name, word == "dad" ? 1 : word == "gf" || word == "girlfriend" ? 2 : 0);
}

void precacheImage(const std::string& image, bool allowGPU) { Paths::image(image, {}, allowGPU); }
void precacheSound(const std::string& sound) { Paths::returnSound("sounds/" + sound); }
void precacheMusic(const std::string& music) { Paths::returnSound("music/" + music); }

bool triggerEvent(const std::string& name, const std::string& value1, const std::string& value2) {
    song().triggerEvent(name, value1, value2, Conductor::songPosition);
    return true;
}

double getSongPosition() { return Conductor::songPosition; }

bool startCountdown() {
    song().startCountdown();
    return true;
}

void pauseVoices() {
    for (const Ref<FlxSound>& voice : {song().vocals, song().opponentVocals})
        if (voice) voice->pause();
}

bool endSong() {
    song().KillNotes();
    pauseVoices();
    song().endSong();
    return true;
}

// Prepares for leaving the song. A script may call restartSong() or exitSong() in every frame, so this
// returns true only for the first call.
bool beginLeaving() {
    if (song().transitioning) return false;
    song().transitioning = true;
    song().persistentUpdate = false;
    FlxG::camera->set_followLerp(0);
    return true;
}

bool restartSong(bool skipTransition) {
    if (beginLeaving()) PauseSubState::restartSong(skipTransition);
    return true;
}

bool exitSong(bool skipTransition) {
    if (!beginLeaving()) return true;
    if (skipTransition) FlxTransitionableState::skipFades();
    pauseVoices();
    PauseSubState::exitToMenu();
    return true;
}

void loadSong(const std::string& name, int difficulty) {
    if (song().transitioning) return;
    const std::string next = name.empty() ? Song::loadedSongName.value_or("") : name;
    if (difficulty == -1) difficulty = CurrentSong::storyDifficulty;
    Song::loadFromJson(next + Difficulty::getFilePath(difficulty), next); // throws if there is no chart
    CurrentSong::storyDifficulty = difficulty;
    beginLeaving();
    enterSong();
    if (FlxG::sound->music) {
        FlxG::sound->music->pause();
        FlxG::sound->music->set_volume(0);
    }
    pauseVoices();
}
}

void LuaFunctions::addSong() {
    add("loadSong", &loadSong, {-1});
    add("addScore", &addTo<&PlayState::songScore>);
    add("addMisses", &addTo<&PlayState::songMisses>);
    add("addHits", &addTo<&PlayState::songHits>);
    add("setScore", &setTo<&PlayState::songScore>);
    add("setMisses", &setTo<&PlayState::songMisses>);
    add("setHits", &setTo<&PlayState::songHits>);
    add("setHealth", &setHealth, {1});
    add("addHealth", &addHealth);
    add("getHealth", &getHealth);
    add("setRatingPercent", &setRatingPercent);
    add("setRatingName", &setRatingName);
    add("setRatingFC", &setRatingFC);
    add("updateScoreText", &updateScoreText);
    add("addCharacterToList", &addCharacterToList);
    add("precacheImage", &precacheImage, {true});
    add("precacheSound", &precacheSound);
    add("precacheMusic", &precacheMusic);
    add("triggerEvent", &triggerEvent);
    add("getSongPosition", &getSongPosition);
    add("startCountdown", &startCountdown);
    add("endSong", &endSong);
    add("restartSong", &restartSong, {false});
    add("exitSong", &exitSong, {false});
}
