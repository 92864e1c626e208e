#include "states/TitleState.h"

#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/Controls.h"
#include "backend/CoolUtil.h"
#include "backend/Highscore.h"
#include "backend/Language.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "backend/RunningGame.h"
#include "backend/VersionFile.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/MenuSounds.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Split.h"
#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/math/FlxMath.h"
#include "flixel/math/FlxRandom.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/tweens/FlxEase.h"
#include "flixel/util/FlxColor.h"
#include "flixel/util/FlxSave.h"
#include "flixel/util/FlxTimer.h"
#include "objects/Alphabet.h"
#include "openfl/media/Sound.h"
#include "shaders/RGBPaletteShader.h"
#include "states/FlashingState.h"
#include "states/MainMenuState.h"
#include "states/OutdatedState.h"
#include "states/ShaderWarningState.h"

#include <epoxy/gl.h>

bool TitleState::initialized = false, TitleState::prompted = false, TitleState::closedState = false;
std::string TitleState::updateVersion;

const Class& TitleState::classTable() {
    using Me = TitleState;
    static const Class& table = define<Me, MusicBeatState>("states.TitleState")
                                    .constructor<>()
                                    .field("credGroup", &Me::credGroup)
                                    .field("textGroup", &Me::textGroup)
                                    .field("blackScreen", &Me::blackScreen)
                                    .field("ngSpr", &Me::ngSpr)
                                    .field("logoBl", &Me::logoBl)
                                    .field("titleJSON", &Me::titleJSON)
                                    .field("titleTextColors", &Me::titleTextColors)
                                    .field("titleTextAlphas", &Me::titleTextAlphas)
                                    .field("curWacky", &Me::curWacky)
                                    .field("mustUpdate", &Me::mustUpdate)
                                    .field("canContinue", &Me::canContinue)
                                    .field("titleText", &Me::titleText)
                                    .field("enterPosition", &Me::enterPosition)
                                    .field("musicBPM", &Me::musicBPM)
                                    .field("transitioning", &Me::transitioning)
                                    .field("newTitle", &Me::newTitle)
                                    .field("titleTimer", &Me::titleTimer)
                                    .field("sickBeats", &Me::sickBeats)
                                    .field("skippedIntro", &Me::skippedIntro)
                                    .method("startIntro", &Me::startIntro)
                                    .method("loadJsonData", &Me::loadJsonData)
                                    .method("getIntroTextShit", &Me::getIntroTextShit)
                                    .method("createCoolText", &Me::createCoolText, {0})
                                    .method("addMoreText", &Me::addMoreText, {0})
                                    .method("deleteCoolText", &Me::deleteCoolText)
                                    .method("skipIntro", &Me::skipIntro)
                                    .method("onData", &Me::onData)
                                    .method("onError", &Me::onError)
                                    .statics("muteKeys", &ClientPrefs::muteKeys)
                                    .statics("volumeDownKeys", &ClientPrefs::volumeDownKeys)
                                    .statics("volumeUpKeys", &ClientPrefs::volumeUpKeys)
                                    .statics("initialized", &initialized)
                                    .statics("prompted", &prompted)
                                    .statics("updateVersion", &updateVersion)
                                    .statics("closedState", &closedState);
    return table;
}

namespace {
constexpr const char* layoutFile = "images/gfDanceTitle.json";

// The text of the downloaded version file. Kept until a title screen reads it.
std::optional<std::string> versionText;

std::string driverText(unsigned name) {
    const auto* text = reinterpret_cast<const char*>(glGetString(name));
    return text ? text : "";
}

// Logs the graphics driver. Returns whether it can run the shader for the colours of notes.
bool canUseShaders() {
    const std::string renderer = driverText(GL_RENDERER), version = driverText(GL_VERSION),
                      language = driverText(GL_SHADING_LANGUAGE_VERSION).substr(0, 3);
    trace(driverText(GL_VENDOR) + ": " + renderer.substr(0, renderer.find('/')) +
          " | Driver Version: " + version.substr(version.size() - std::min<std::size_t>(6, version.size())) +
          " => [GLSL: " + language + ", OpenGL: " + version.substr(0, 3) + "]");
    return language >= "1.2" && make<RGBPaletteShader>()->program();
}
}

void TitleState::create() {
    Paths::clearStoredMemory();
    MusicBeatState::create();
    Paths::clearUnusedMemory();
    Mods::pushGlobalMods();
    Mods::loadTopMod();
    if (!initialized) {
        FlxG::save->bind("tamblo", CoolUtil::getSavePath());
        Highscore::load();
        ClientPrefs::loadPrefs();
        Language::reloadPhrases();
    }
    curWacky = FlxG::random->getObject(getIntroTextShit());
    if (ClientPrefs::data->checkForUpdates != 0 && !closedState && !prompted) {
        fetchVersion();
        takeVersion();
    }
    if (!canContinue) return;

    const Record save = FlxG::save->data;
    if (!initialized) {
        if (save && save["fullscreen"].toBool()) FlxG::set_fullscreen(true);
        persistentUpdate = persistentDraw = true;
    }
    if (save && save["weekCompleted"].isMap()) MainMenuState::weekCompleted = save["weekCompleted"].to<Map>();
    FlxG::mouse->set_visible(false);
    chooseFirstView();
}

void TitleState::chooseFirstView() {
    const bool shadersWork = canUseShaders();
    if (FlxG::save->data && FlxG::save->data["flashing"].isNull() && !FlashingState::leftState) {
        FlxTransitionableState::skipFades();
        switchState(make<FlashingState>());
    } else if (shadersWork || !ClientPrefs::data->shaders || ShaderWarningState::leftState) {
        startIntro();
    } else {
        FlxTransitionableState::skipFades();
        switchState(make<ShaderWarningState>());
    }
}

// Downloads the version file, once after each start of the game. The download may end while another screen is
// open.
void TitleState::fetchVersion() {
    static bool isAsked = false;
    if (std::exchange(isAsked, true) || VersionFile::address.empty()) return;
    VersionFile::fetch(
        [](const std::string& text) {
            versionText = text;
            const auto title = FlxG::state.as<TitleState>();
            if (title && !title->transitioning && !closedState) title->takeVersion();
        },
        [](const std::string& message) { trace("error: " + message); });
}

void TitleState::takeVersion() {
    if (const auto text = std::exchange(versionText, std::nullopt)) onData(*text);
}

void TitleState::onData(const std::string& text) {
    const auto version = VersionFile::versionIn(text);
    if (!version) return onError("the version file contains no version");
    updateVersion = *version;
    const std::string online = lowerCase(updateVersion),
                      own = lowerCase(CoolUtil::trim(RunningGame::version));
    trace("version online: " + online + ", your version: " + own);
    if (online == own) return;
    mustUpdate = true;
    if (prompted) return;
    trace("Tweaks versions arent matching!");
    prompted = true;
    canContinue = false;
    FlxG::sound->pause();
    FlxTransitionableState::skipFades();
    switchState(make<OutdatedState>());
}

void TitleState::onError(const std::string& message) { trace("error: " + message); }

// Creates a sprite whose animation "bump" is played on each beat.
static Ref<FlxSprite> makeBumping(double x, double y, const std::string& picture, const std::string& frames) {
    const auto sprite = make<FlxSprite>(x, y);
    sprite->set_frames(Paths::getSparrowAtlas(picture));
    sprite->set_antialiasing(ClientPrefs::data->antialiasing);
    sprite->animation->addByPrefix("bump", frames, 24, false);
    sprite->animation->play("bump");
    sprite->updateHitbox();
    return sprite;
}

void TitleState::startIntro() {
    persistentUpdate = true;
    letterbox();
    if (!initialized && !FlxG::sound->music) playMenuMusic(0);
    loadJsonData();
    Conductor::set_bpm(musicBPM);

    logoBl = makeBumping(-75, -50, "logoBumpin", "logo bumin");
    createTitleText();

    blackScreen = makeBox(0, 0, artWidth, artHeight);
    credGroup->add(blackScreen);

    ngSpr = make<FlxSprite>(0, artHeight * 0.52);
    ngSpr->loadGraphic(Paths::image("velmora_logo"));
    ngSpr->set_visible(false);
    ngSpr->setGraphicSize(int(ngSpr->width() * 0.8));
    ngSpr->updateHitbox();
    ngSpr->set_x((artWidth - ngSpr->width()) / 2);
    ngSpr->set_antialiasing(ClientPrefs::data->antialiasing);

    add(titleText);
    add(credGroup);
    add(ngSpr);
    if (initialized)
        skipIntro();
    else
        initialized = true;
}

void TitleState::createTitleText() {
    titleText = make<FlxSprite>(enterPosition.x(), enterPosition.y());
    titleText->set_frames(Paths::getSparrowAtlas("titleEnter"));
    const List<Value> frames;
    titleText->animation->findByPrefix(frames, "ENTER IDLE");
    titleText->animation->findByPrefix(frames, "ENTER FREEZE");
    newTitle = !frames.empty();
    titleText->animation->addByPrefix("idle", newTitle ? "ENTER IDLE" : "Press Enter to Begin", 24);
    const bool freezes = newTitle && !ClientPrefs::data->flashing;
    titleText->animation->addByPrefix("press", freezes ? "ENTER FREEZE" : "ENTER PRESSED", 24);
    titleText->animation->play("idle");
    titleText->updateHitbox();
}

void TitleState::loadJsonData() {
    if (!Paths::has(layoutFile)) return;
    const std::string text = Paths::getTextFromFile(layoutFile).value_or("");
    if (text.empty()) return trace("[WARN] No Title JSON detected, using default values.");
    try {
        titleJSON = parseTolerantJson(text).to<Record>();
        if (!titleJSON) throw Error("it is not a JSON object");
        enterPosition.set(titleJSON["startx"].toFloat(), titleJSON["starty"].toFloat());
        if (const double bpm = titleJSON["bpm"].toFloat(); bpm > 0) musicBPM = bpm;
        const std::string image = CoolUtil::trim(titleJSON["backgroundSprite"].to<std::string>());
        if (image.empty()) return;
        const auto background = make<FlxSprite>();
        background->loadGraphic(Paths::image(image));
        background->set_antialiasing(ClientPrefs::data->antialiasing);
        add(background);
        // Only show the band on the game's own background, and not on one from a mod.
        if (Paths::getPath("images/" + image + ".png") == Paths::getSharedPath("images/titleBack.png")) {
            Paths::readImages({"titleBand", "logoBumpin"}); // together, so that the screen opens sooner
            add(band_ = makeBumping(0, 0, "titleBand", "dance left"));
            band_->animation->addByPrefix("bump right", "dance right", 24, false);
        }
    } catch (const std::exception& error) {
        trace(std::string("[WARN] Title JSON might broken, ignoring issue...\n") + error.what());
    }
}

List<List<std::string>> TitleState::getIntroTextShit() {
    const List<List<std::string>> lines;
    for (const std::string& line : Mods::mergeAllTextsNamed("data/introText.txt", Paths::getSharedPath()))
        lines.push(List<std::string>(split(line, "--")));
    return lines;
}

void TitleState::addRow(const std::string& text, int row, double offset) {
    if (!credGroup || !textGroup) return;
    const auto line = make<Alphabet>(0, 0, text, true);
    line->narrowTo(artWidth - 80); // lines in mods may be of any length
    line->setPosition((artWidth - line->width()) / 2, 200 + 60 * row + offset);
    credGroup->add(line);
    textGroup->add(line);
}

void TitleState::createCoolText(const List<std::string>& texts, double offset) {
    int row = 0;
    for (const std::string& text : texts.copy()) addRow(text, row++, offset);
}

void TitleState::addMoreText(const std::string& text, double offset) {
    if (textGroup) addRow(text, textGroup->length(), offset);
}

void TitleState::deleteCoolText() {
    while (textGroup->length() > 0) {
        const Ref<FlxBasic> row = textGroup->members[0];
        credGroup->remove(row, true);
        textGroup->remove(row, true);
    }
}

void TitleState::beatHit() {
    MusicBeatState::beatHit();
    if (logoBl) logoBl->animation->play("bump", true);
    if (band_) band_->animation->play(curBeat % 2 == 0 ? "bump" : "bump right", true);
    if (closedState) return;
    const auto showWacky = [this](int part) {
        if (curWacky && part < int(curWacky.size())) addMoreText(curWacky[part]);
    };
    switch (++sickBeats) {
    case 1:
        playMenuMusic(0);
        FlxG::sound->music->fadeIn(4, 0, 0.7);
        break;
    case 2: createCoolText({"Kelvo Engine by"}, 40); break;
    case 4:
        addMoreText("Sorvel Parlo", 40);
        addMoreText("The Pier Band", 40);
        break;
    case 5: deleteCoolText(); break;
    case 6: createCoolText({"Not associated", "with"}, -40); break;
    case 8:
        addMoreText("velmora", -40);
        if (ngSpr) ngSpr->set_visible(true);
        break;
    case 9:
        deleteCoolText();
        if (ngSpr) ngSpr->set_visible(false);
        break;
    case 10: showWacky(0); break;
    case 12: showWacky(1); break;
    case 13: deleteCoolText(); break;
    case 14: addMoreText("QZR"); break;
    case 15: addMoreText("Sorvel"); break;
    case 16: addMoreText("Parlo"); break;
    case 17: skipIntro(); break;
    }
}

void TitleState::update(double elapsed) {
    const Ref<FlxSound> music = FlxG::sound->music;
    Conductor::songPosition =
        music && music->playing() ? music->time() : Conductor::songPosition + elapsed * 1000;
    const auto pad = FlxG::gamepads->lastActive;
    const bool pressed = FlxG::keys->justPressed(FlxKey::ENTER) || controls()->ACCEPT() ||
                         (pad && pad->justPressed(FlxGamepadInputID::START));
    if (newTitle) {
        titleTimer += FlxMath::bound(elapsed, 0, 1);
        if (titleTimer > 2) titleTimer -= 2;
    }
    if (initialized && !transitioning && skippedIntro) {
        if (pressed)
            enterMenu();
        else if (newTitle)
            pulseTitleText();
    }
    if (initialized && pressed && !skippedIntro) skipIntro();
    MusicBeatState::update(elapsed);
}

void TitleState::pulseTitleText() {
    const double t = FlxEase::quadInOut(titleTimer >= 1 ? 2 - titleTimer : titleTimer);
    titleText->set_color(FlxColor::interpolate(titleTextColors[0], titleTextColors[1], t));
    titleText->set_alpha(FlxMath::lerp(titleTextAlphas[0], titleTextAlphas[1], t));
}

// Flashes white, or only faintly if the player has turned off flashing lights.
static void flash(double seconds) {
    FlxG::camera->flash(ClientPrefs::data->flashing ? -1 : int(0x4CFFFFFF), seconds);
}

void TitleState::enterMenu() {
    titleText->set_color(-1);
    titleText->set_alpha(1);
    titleText->animation->play("press");
    flash(1);
    playSound("confirmMenu", 0.7);
    transitioning = true;
    FlxTimer::wait(1, [] {
        switchState(make<MainMenuState>());
        closedState = true;
    });
}

void TitleState::skipIntro() {
    if (skippedIntro) return;
    remove(ngSpr);
    remove(credGroup);
    flash(4);
    add(logoBl);
    skippedIntro = true;
}
