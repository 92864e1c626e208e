#include "states/PlayState.h"
#include "core/Files.h"
#include "core/Unicode.h"
#include "cutscenes/DialogueBoxKelvo.h"
#include "objects/VideoSprite.h"
#include "openfl/events/Event.h"

#include "backend/BaseStage.h"
#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/CoolUtil.h"
#include "backend/CustomFadeTransition.h"
#include "backend/Language.h"
#include "backend/Metadata.h"
#include "backend/Mods.h"
#include "backend/NoteTypesConfig.h"
#include "backend/Paths.h"
#include "backend/Rating.h"
#include "backend/Song.h"
#include "backend/StageData.h"
#include "flixel/FlxG.h"
#include "flixel/graphics/FlxGraphic.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/tweens/FlxTweenManager.h"
#include "flixel/util/FlxSave.h"
#include "flixel/util/FlxTimerManager.h"
#include "hxvlc/flixel/FlxVideoSprite.h"
#include "kelvolua/CustomSubstate.h"
#include "kelvolua/HScript.h"
#include "kelvolua/HookAnswer.h"
#include "kelvolua/TambloLua.h"
#include "objects/Character.h"
#include "objects/Note.h"
#include "objects/NoteSplash.h"
#include "openfl/display/Stage.h"
#include "substates/GameOverSubstate.h"
#include "substates/PauseSubState.h"

Ref<PlayState> PlayState::instance;
std::string PlayState::curStage;
Record PlayState::metadata{nullptr};
List<std::string> PlayState::storyPlaylist;
std::string PlayState::curTweakName;
bool PlayState::changedDifficulty = false;
bool PlayState::chartingMode = false;
int PlayState::campaignScore = 0, PlayState::campaignMisses = 0;
bool PlayState::seenCutscene = false;
int PlayState::deathCounter = 0;
bool PlayState::nextReloadAll = false;
double PlayState::startOnTime = 0;
Ref<FlxObject> PlayState::prevCamFollow;

// To the graphics card, which else takes them in the frame that shows them first.
static void uploadPictures() {
    Paths::currentTrackedAssets.forEach([](const Value&, const Value& graphic) {
        if (const auto picture = graphic.to<Ref<FlxGraphic>>()) picture->texture();
    });
    Note::initializeGlobalRGBShader(0)->shader->program();
}

void PlayState::create() {
    Paths::clearStoredMemory();
    if (nextReloadAll) {
        Paths::clearUnusedMemory();
        Language::reloadPhrases();
    }
    nextReloadAll = false;

    instance = this;
    bindFunctions();
    PauseSubState::songName = std::nullopt;
    GameOverSubstate::deathDelay = 0;
    readSettings();
    dropMusic();
    createCameras();
    persistentUpdate = persistentDraw = true;

    readSong();
    const Record stage = readStage();
    createStage(stage);
    createVideoLayer();
    startScriptsIn("scripts/");
    const NumberPair cameraStart = findCameraStart(stage);
    if (dad && dad->curCharacter.starts_with("gf")) {
        dad->setPosition(GF_X, GF_Y);
        if (gf) gf->set_visible(false);
    }
    startLuasNamed("stages/" + curStage + ".lua");
    for (const Ref<Character>& character : {gf, dad, boyfriend})
        if (character) startCharacterScripts(character->curCharacter);

    createLayers();
    Conductor::songPosition = Conductor::offset - 5 * Conductor::crochet;
    createTimeDisplay();
    generateSong();
    noteGroup->add(grpNoteSplashes);
    aimCamera(cameraStart);
    createHealthDisplay();
    createSongCard();
    createBotplayText();
    startingSong = true;

    startNoteAndEventScripts();
    orderEvents();
    startScriptsIn("data/" + songName + "/");
    if (inst->length() > 0) {
        if (callOnScripts("doStartCountdown") == HookAnswer::Continue)
            startCountdown();
        else
            callOnScripts("presongCutscene");
    }
    RecalculateRating();

    FlxG::stage->addEventListener("keyDown", bound(this, &PlayState::onKeyPress));
    FlxG::stage->addEventListener("keyUp", bound(this, &PlayState::onKeyRelease));
    preload();
    resetRPC();
    stagesFunc([](const Ref<BaseStage>& stage) { stage->createPost(); });
    callOnScripts("onCreatePost");

    // Drawn once unseen, so that the first real one doesn't stall.
    const auto splash = make<NoteSplash>();
    grpNoteSplashes->add(splash);
    splash->set_alpha(0.000001);

    MusicBeatState::create();
    Paths::clearUnusedMemory();
    cacheCountdown();
    cachePopUpScore();
    uploadPictures();
    if (eventNotes.empty()) checkEventNote();
}

void PlayState::bindFunctions() {
    const Ref<PlayState> self = this;
    if (!endCallback) endCallback = [self] { self->endSong(); };
    if (!updateScore) updateScore = bound(this, &PlayState::showScore);
    if (!updateScoreText) updateScoreText = bound(this, &PlayState::writeScore);
    if (!fullComboFunction) fullComboFunction = bound(this, &PlayState::classifyRun);
    if (!updateIconsScale) updateIconsScale = bound(this, &PlayState::easeIcons);
    if (!updateIconsPosition) updateIconsPosition = bound(this, &PlayState::placeIcons);
}

void PlayState::readSettings() {
    set_playbackRate(ClientPrefs::getGameplaySetting("songspeed").toFloat());
    keysArray = {"note_left", "note_down", "note_up", "note_right"};
    ratingsData = Rating::loadDefault();
    healthGain = ClientPrefs::getGameplaySetting("healthgain").toFloat();
    healthLoss = ClientPrefs::getGameplaySetting("healthloss").toFloat();
    instakillOnMiss = ClientPrefs::getGameplaySetting("instakill").toBool();
    practiceMode = ClientPrefs::getGameplaySetting("practice").toBool();
    cpuControlled = ClientPrefs::getGameplaySetting("botplay").toBool();
    guitarHeroSustains = ClientPrefs::data->guitarHeroSustains;
}

// Until the song starts there is no music whose time could be taken for the song's.
void PlayState::dropMusic() {
    const Ref<FlxSound> music = std::exchange(FlxG::sound->music, nullptr);
    if (music) music->destroy();
}

void PlayState::readSong() {
    const Chart chart = CurrentSong::chart();
    Conductor::set_bpm(chart.bpm());
    Conductor::offset = chart.offset();
    Conductor::mapBPMChanges(chart.data);
    storyDifficultyText = "Normal";
    detailsText = CurrentSong::isStoryMode ? "Story Mode" : "Freeplay";
    detailsPausedText = "Paused - " + detailsText;
    songName = Paths::formatToSongPath(chart.song());
    if (chart.stage().empty()) {
        const std::string file = Paths::formatToSongPath(Song::loadedSongName.value_or(""));
        chart.data.set("stage", StageData::vanillaSongStage(file));
    }
    curStage = chart.stage();
    metadata = Metadata::get(songName);
}

void PlayState::startScriptsIn(const std::string& folder) {
    for (const std::string& place : Mods::directoriesWithFile(Paths::getSharedPath(), folder)) {
        for (const std::string& name : CoolUtil::namesIn(place)) {
            const std::string lowerName = lowerCase(name);
            if (lowerName.ends_with(".lua")) make<TambloLua>(place + name);
            if (lowerName.ends_with(".hx")) initHScript(place + name);
        }
    }
}

void PlayState::startNoteAndEventScripts() {
    using Start = bool (PlayState::*)(const std::string&);
    const auto startAll = [&](Start start, const std::string& ending) {
        for (const std::string& type : noteTypes.copy()) (this->*start)("custom_notetypes/" + type + ending);
        for (const std::string& event : eventsPushed.copy())
            (this->*start)("custom_events/" + event + ending);
    };
    startAll(&PlayState::startLuasNamed, ".lua");
    startAll(&PlayState::startHScriptsNamed, ".hx");
    noteTypes = {};
    eventsPushed = {};
}

void PlayState::orderEvents() {
    if (eventNotes.size() < 2) return;
    for (const Record& event : eventNotes.copy())
        event.set("strumTime", event["strumTime"].toFloat() - eventEarlyTrigger(event));
    eventNotes.sort([](const Record& a, const Record& b) { return sortByTime(a, b) < 0; });
}

// What would make the song stall when it is first needed.
void PlayState::preload() {
    if (ClientPrefs::data->hitsoundVolume > 0) Paths::sound("hitsound");
    if (!ClientPrefs::data->ghostTapping)
        for (const char* number : {"1", "2", "3"}) Paths::sound(std::string("missnote") + number);
    Paths::image("alphabet");
    const std::string music =
        PauseSubState::songName.value_or(Paths::formatToSongPath(ClientPrefs::data->pauseMusic));
    if (music != "none") Paths::returnSound("music/" + music, {}, true, false);
}

// Halts or continues all timers and tweens that are under way.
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
    // A screen that has faded out stays silent.
    const Ref<CustomFadeTransition> fade = subState().as<CustomFadeTransition>();
    if (!paused || (fade && !fade->isTransIn)) return;
    if (FlxG::sound->music && !startingSong && canResync) resyncVocals();
    setMotion(true);
    paused = false;
    persistentUpdate = true;
    if (canResumeVideo) videoSprite->resume();
    if (videoCutscene) videoCutscene->resume();
    callOnScripts("onResume");
    resetRPC(startTimer && startTimer->finished);
}

void PlayState::destroy() {
    if (isDestroyed()) return;
    FlxSave::isDelayed = false;
    // Nothing that ends now may start a countdown or end a song.
    if (FlxG::sound->music) FlxG::sound->music->onComplete = nullptr;
    if (videoCutscene) videoCutscene->finishCallback = videoCutscene->onSkip = nullptr;
    if (kelvoDialogue) kelvoDialogue->finishThing = nullptr;
    for (const Ref<FlxSound>& voice : {vocals, opponentVocals})
        if (voice) voice->stop();

    if (CustomSubstate::instance) {
        paused = false; // nothing goes on after it
        closeSubState();
        resetSubState();
    }
    // These may not be on the screen.
    if (videoSprite) videoSprite->destroy();
    dropWaitingNotes();
    for (const Ref<FlxTimer>& timer : {startTimer, finishTimer, gameOverTimer})
        if (timer) timer->destroy();
    for (const Ref<FlxTween>& tween : {songSpeedTween, scoreTxtTween, cameraTwn})
        if (tween) tween->destroy();
    stopScripts();
    stagesFunc([](const Ref<BaseStage>& stage) { stage->destroy(); });
    FlxG::stage->removeEventListener("keyDown", bound(this, &PlayState::onKeyPress));
    FlxG::stage->removeEventListener("keyUp", bound(this, &PlayState::onKeyRelease));
    FlxG::camera->setFilters(nullptr);
    if (FlxG::sound->music) FlxG::sound->music->set_pitch(1);
    FlxG::animationTimeScale = 1;
    Note::globalRgbShaders = {};
    NoteTypesConfig::clearNoteTypesData();
    NoteSplash::configs.clear();
    instance = nullptr;
    MusicBeatState::destroy();

    startCallback = endCallback = nullptr;
    updateScore = nullptr;
    updateScoreText = fullComboFunction = updateIconsPosition = nullptr;
    updateIconsScale = nullptr;
}
