/*
 * Shows a video after the player has lost and then restarts the current state. create() chooses
 * the video from the song's metadata and sets up a camera and covers for it. The end of the video
 * and the ACCEPT key both lead through removeVideo() to endBullshit(), which turns the screen
 * black and starts the timer for the restart. Without a video, create() starts a longer timer
 * itself. `isEnding` is shared by these paths and keeps the restart from being started twice. Song
 * scripts are called in each update and when the ending is confirmed.
 */
#include "substates/GameOverSubstate.h"

#include "backend/Conductor.h"
#include "backend/Controls.h"
#include "backend/CurrentSong.h"
#include "backend/MusicBeatState.h"
#include "backend/Paths.h"
#include "backend/ui/Backdrop.h"
#include "flixel/FlxG.h"
#include "flixel/math/FlxRandom.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "flixel/util/FlxTimer.h"
#include "hxvlc/flixel/FlxVideoSprite.h"
#include "kelvolua/SongScripts.h"

Ref<GameOverSubstate> GameOverSubstate::instance;
double GameOverSubstate::deathDelay = 0;

const Class& GameOverSubstate::classTable() {
    using Me = GameOverSubstate;
    // The table is built on the first call and then reused. It makes the listed fields and methods
    // available under these names, so renaming one here also changes what its users must write.
    static const Class& table = define<Me, MusicBeatSubstate>("substates.GameOverSubstate")
                                    .constructor<>()
                                    .statics("instance", &instance)
                                    .statics("deathDelay", &deathDelay)
                                    .field("videoCutscene", &Me::videoCutscene)
                                    .field("data", &Me::data)
                                    .field("camOver", &Me::camOver)
                                    .field("blackScreen", &Me::blackScreen)
                                    .field("isEnding", &Me::isEnding)
                                    .field("noVid", &Me::noVid)
                                    .method("startVideo", &Me::startVideo)
                                    .method("endBullshit", &Me::endBullshit)
                                    .method("coolStartDeath", &Me::coolStartDeath, {1});
    return table;
}

void GameOverSubstate::create() {
    instance = this;
    Conductor::songPosition = 0;
    camOver = make<FlxCamera>();
    camOver->bgColor = FlxColor::TRANSPARENT;
    FlxG::cameras->add(camOver, false);
    data = CurrentSong::metadata;

    addCover(1);
    videoCutscene = make<FlxVideoSprite>();
    videoCutscene->set_cameras({camOver});
    add(videoCutscene);
    // The size of the video is known only once its format is set up, so the fitting waits for
    // that. The weak reference keeps this callback from holding the sprite alive.
    videoCutscene->bitmap->onFormatSetup.add([video = Weak<FlxVideoSprite>(videoCutscene)] {
        const Ref<FlxVideoSprite> sprite = video.lock();
        if (!sprite) return;
        // In a game of 1280 by 720, a video of 640 by 480 first becomes 1280 by 960. That is too
        // high, so it is then scaled to 960 by 720.
        sprite->setGraphicSize(FlxG::width);
        // Needed before the comparison, because height() is the height of the hitbox.
        sprite->updateHitbox();
        if (sprite->height() > FlxG::height)
            sprite->setGraphicSize(0, FlxG::height); // fit the whole video into wide windows
        sprite->updateHitbox();
        sprite->screenCenter();
    });
    if (const std::string video = chooseVideo(); !video.empty())
        startVideo(video);
    else
        noVid = true;

    // Practically invisible until the ending makes it opaque.
    blackScreen = addCover(0.00001);
    if (noVid) {
        // Set at once, so ACCEPT can't shorten the three seconds. endBullshit() then does nothing,
        // and scripts get no "onGameOverConfirm".
        isEnding = true;
        blackScreen->set_alpha(1);
        FlxTimer::wait(3, &MusicBeatState::resetState);
    }
    MusicBeatSubstate::create();
}

Ref<FlxSprite> GameOverSubstate::addCover(double alpha) {
    const auto cover = makeVeil(alpha);
    add(cover);
    return cover;
}

// Returns an empty text if there is no metadata or it names no usual video. A rare video without a
// usual one is therefore not played.
std::string GameOverSubstate::chooseVideo() const {
    const Value song = data ? data["song"] : Value();
    const auto usual = song.get("gameover").to<std::string>(),
               rare = song.get("altgameover").to<std::string>();
    // The draw gives one of the eleven numbers from 0 to 10, so the rare video has a chance of 1
    // in 11. No number is drawn unless both videos are named.
    const bool isRare = !usual.empty() && !rare.empty() && FlxG::random->Int(0, 10) == 10;
    return isRare ? rare : usual;
}

void GameOverSubstate::startVideo(const std::string& name) {
    videoCutscene->load(Paths::video(name));
    videoCutscene->play();
    videoCutscene->set_alpha(1);
    videoCutscene->set_visible(true);
    // This strong reference keeps the substate alive for as long as the callback exists.
    const Ref<GameOverSubstate> self = this;
    videoCutscene->bitmap->onEndReached.add([self] {
        self->removeVideo();
        self->endBullshit();
    });
}

void GameOverSubstate::removeVideo() {
    // The field is cleared first, so a second call finds null and returns.
    const Ref<FlxVideoSprite> video = std::exchange(videoCutscene, nullptr);
    if (!video) return;
    remove(video);
    video->destroy();
}

void GameOverSubstate::endBullshit() {
    // Only the first call gets past this line, whether it comes from the key, from the end of the
    // video or through the class table.
    if (std::exchange(isEnding, true)) return;
    blackScreen->set_alpha(1);
    // The short timer lets the script call below run before the state is reset.
    FlxTimer::wait(0.01, &MusicBeatState::resetState);
    SongScripts::instance->call("onGameOverConfirm", {true});
}

// Restarts the current music from the beginning, even if it is playing. Does nothing if no music
// is loaded.
void GameOverSubstate::coolStartDeath(double volume) {
    const Ref<FlxSound> music = FlxG::sound->music;
    if (!music) return;
    music->play(true);
    music->set_volume(volume);
}

void GameOverSubstate::update(double elapsed) {
    MusicBeatSubstate::update(elapsed);
    SongScripts::instance->call("onUpdate", {elapsed});
    // This is checked after "onUpdate", so a change of `isEnding` made there already counts in
    // this frame.
    if (!isEnding && Controls::instance->ACCEPT()) {
        removeVideo();
        endBullshit();
    }
    SongScripts::instance->call("onUpdatePost", {elapsed});
}

void GameOverSubstate::destroy() {
    // `instance` is an owning reference and would otherwise keep the substate alive after its end.
    instance = nullptr;
    MusicBeatSubstate::destroy();
}
