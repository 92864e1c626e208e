#include "states/LoadingState.h"

#include "backend/Paths.h"
#include "backend/Song.h"
#include "backend/StageData.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "flixel/FlxSprite.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/graphics/FlxGraphic.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "lime/app/Application.h"
#include "openfl/display/BitmapData.h"
#include "openfl/media/Sound.h"
#include "states/enterSong.h"

#include <chrono>
#include <cmath>
#include <thread>

int LoadingState::loaded = 0, LoadingState::loadMax = 0;
bool LoadingState::initialThreadCompleted = true;
Map LoadingState::requestedBitmaps, LoadingState::originalBitmapKeys;

const Class& LoadingState::classTable() {
    using Me = LoadingState;
    static const Class& table = define<Me, MusicBeatState>("states.LoadingState")
                                    .constructor<Ref<FlxState>, bool>({false})
                                    .field("target", &Me::target)
                                    .field("stopMusic", &Me::stopMusic)
                                    .field("dontUpdate", &Me::dontUpdate)
                                    .field("bar", &Me::bar)
                                    .field("barWidth", &Me::barWidth)
                                    .field("intendedPercent", &Me::intendedPercent)
                                    .field("curPercent", &Me::curPercent)
                                    .field("canChangeState", &Me::canChangeState)
                                    .field("artwork", &Me::artwork)
                                    .field("transitioning", &Me::transitioning)
                                    .field("finishedLoading", &Me::finishedLoading)
                                    .method("onLoad", &Me::onLoad)
                                    .statics("loaded", &loaded)
                                    .statics("loadMax", &loadMax)
                                    .statics("initialThreadCompleted", &initialThreadCompleted)
                                    .statics("requestedBitmaps", &requestedBitmaps)
                                    .statics("originalBitmapKeys", &originalBitmapKeys)
                                    .constant("mutex", {})
                                    .statics("imagesToPrepare", &imagesToPrepare)
                                    .statics("soundsToPrepare", &soundsToPrepare)
                                    .statics("musicToPrepare", &musicToPrepare)
                                    .statics("songsToPrepare", &songsToPrepare)
                                    .statics("dontPreloadDefaultVoices", &dontPreloadDefaultVoices)
                                    .staticMethod("getNextState", &getNextState, {false, true})
                                    .staticMethod("loadAndSwitchState", &loadAndSwitchState, {false, true})
                                    .staticMethod("loadNextDirectory", &loadNextDirectory)
                                    .staticMethod("checkLoaded", &checkLoaded)
                                    .staticMethod("prepareToSong", &prepareToSong)
                                    .staticMethod("prepare", &prepare, {nullptr, nullptr, nullptr})
                                    .staticMethod("clearInvalids", &clearInvalids)
                                    .staticMethod("clearInvalidFrom", &clearInvalidFrom, {nullptr})
                                    .staticMethod("startThreads", &startThreads)
                                    .staticMethod("preloadCharacter", &preloadCharacter, {nullptr})
                                    .staticMethod("preloadGraphic", &preloadGraphic)
                                    .staticMethod("preloadSound", &preloadSound, {nullptr, true, true});
    return table;
}

void LoadingState::init(const Ref<FlxState>& target, bool stopMusic) {
    this->target = target;
    this->stopMusic = stopMusic;
    MusicBeatState::init();
}

void LoadingState::loadAndSwitchState(const Ref<FlxState>& target, bool stopMusic, bool intrusive) {
    MusicBeatState::switchState(getNextState(target, stopMusic, intrusive));
}

static void endMusic() {
    if (FlxG::sound->music) FlxG::sound->music->stop();
}

Ref<FlxState> LoadingState::getNextState(const Ref<FlxState>& target, bool stopMusic, bool intrusive) {
    loadNextDirectory();
    if (intrusive) return make<LoadingState>(target, stopMusic);
    if (stopMusic) endMusic();
    waitUntilLoaded();
    return target;
}

void LoadingState::loadNextDirectory() {
    std::string level = std::exchange(StageData::forceNextDirectory, std::nullopt).value_or("");
    if (level.empty()) level = "shared";
    Paths::setCurrentLevel(level);
    trace("Setting asset folder to " + level);
}

bool LoadingState::checkLoaded() {
    const Map bitmaps = std::exchange(requestedBitmaps, {}), keys = std::exchange(originalBitmapKeys, {});
    bitmaps.forEach([&](const Value& file, const Value& entry) {
        const auto bitmap = entry.to<Ref<BitmapData>>();
        const bool isKept = bitmap && Paths::cacheBitmap(keys[file].toText(), {}, bitmap);
        if (isKept) bitmap->texture(); // upload it now, and not in the song's first frame
        trace((isKept ? "finished preloading image " : "failed to cache image ") + file.toText());
    });
    return loaded == loadMax && initialThreadCompleted;
}

// Fetches window events while waiting, so that the game doesn't seem to hang. Closing the window ends the
// wait, and then the game, unless the song has unsaved edits.
void LoadingState::waitUntilLoaded() {
    while (!checkLoaded() && (Application::current->pump() || hasUnsavedEdits()))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    FlxG::game->restartClock();
}

void LoadingState::create() {
    FlxG::game->mayClose = [] { return !hasUnsavedEdits(); };
    FlxG::mouse->set_visible(false); // a prompt in the chart editor may have shown the pointer
    static std::string last;
    const std::string song = Song::loadedSongName.value_or("");
    if (song != last) Paths::makeRoom(); // on a restart, keep the pictures that scripts need again
    last = song;
    waitUntilLoaded();
    dontUpdate = true;
    MusicBeatState::create();
    onLoad();
}

void LoadingState::onLoad() {
    if (stopMusic) endMusic();
    // Hide this screen and skip the next fade, so that only the new screen is seen.
    FlxG::camera->set_visible(false);
    FlxTransitionableState::skipNextTransIn = true;
    MusicBeatState::switchState(target);
    transitioning = finishedLoading = true;
}

void LoadingState::update(double elapsed) {
    MusicBeatState::update(elapsed);
    if (dontUpdate) return;
    // create() hasn't run: a script has added this screen to the current one, to show the progress while
    // files are loaded in the background.
    if (!transitioning) {
        if (canChangeState && !finishedLoading && checkLoaded()) return onLoad();
        intendedPercent = double(loaded) / loadMax;
    }
    if (curPercent == intendedPercent) return;
    if (std::abs(curPercent - intendedPercent) < 0.001)
        curPercent = intendedPercent;
    else
        curPercent = intendedPercent + (curPercent - intendedPercent) * std::exp(-15 * elapsed);
    if (!bar) return;
    bar->scale.set(barWidth * curPercent, bar->scale.y());
    bar->updateHitbox();
}
