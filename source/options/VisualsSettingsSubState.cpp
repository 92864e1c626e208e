#include "options/VisualsSettingsSubState.h"

#include "backend/ClientPrefs.h"
#include "backend/Mods.h"
#include "backend/NumberPair.h"
#include "backend/Paths.h"
#include "backend/RunningGame.h"
#include "backend/readAhead.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"
#include "flixel/math/FlxMath.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/tweens/FlxTween.h"
#include "objects/Note.h"
#include "objects/NoteSkin.h"
#include "objects/NoteSplash.h"
#include "objects/StrumNote.h"
#include "openfl/media/Sound.h"
#include "options/OptionsState.h"

const Class& VisualsSettingsSubState::classTable() {
    using Me = VisualsSettingsSubState;
    static const Class& table = define<Me, BaseOptionsMenu>("options.VisualsSettingsSubState")
                                    .constructor<>()
                                    .field("noteOptionID", &Me::noteOptionID)
                                    .field("notes", &Me::notes)
                                    .field("splashes", &Me::splashes)
                                    .field("noteY", &Me::noteY)
                                    .field("notesShown", &Me::notesShown)
                                    .field("changedMusic", &Me::changedMusic)
                                    .method("changeNoteSkin", &Me::changeNoteSkin)
                                    .method("onChangeNoteSkin", &Me::onChangeNoteSkin)
                                    .method("onChangeSplashSkin", &Me::onChangeSplashSkin)
                                    .method("playNoteSplashes", &Me::playNoteSplashes)
                                    .method("onChangePauseMusic", &Me::onChangePauseMusic)
                                    .method("onChangeFPSCounter", &Me::onChangeFPSCounter);
    return table;
}

namespace {
constexpr double hiddenY = -200;
}

void VisualsSettingsSubState::init() {
    using enum OptionType;
    using Me = VisualsSettingsSubState;
    title = "Visuals Settings";
    rpcTitle = "Visuals Settings Menu";
    noteOptionID = addSkinRow("Note Skins:", "Select your prefered Note skin.", "noteSkin", "noteSkins",
                              bound(this, &Me::onChangeNoteSkin));
    addSkinRow("Note Splashes:", "Select your prefered Note Splash variation.", "splashSkin", "noteSplashes",
               bound(this, &Me::onChangeSplashSkin));
    RowDetails opacity{.type = Percent, .changeValue = 0.1, .scrollSpeed = 1.6, .decimals = 1};
    const auto splashOpacity = addRow(
        "Note Splash Opacity", "How much transparent should the Note Splashes be.", "splashAlpha", opacity);
    splashOpacity->onChange = bound(this, &Me::playNoteSplashes);
    addRow("Hide HUD", "If checked, hides most HUD elements.", "hideHud");
    addRow("Time Bar:", "What should the Time Bar display?", "timeBarType",
           {.type = String, .options = {"Time Left", "Time Elapsed", "Song Name", "Disabled"}});
    addRow("Flashing Lights", "Uncheck this if you're sensitive to flashing lights!", "flashing");
    addRow("Camera Zooms", "If unchecked, the camera won't zoom in on a beat hit.", "camZooms");
    addRow("Score Text Grow on Hit",
           "If unchecked, disables the Score text growing\neverytime you hit a note.", "scoreZoom");
    addRow("Health Bar Opacity", "How much transparent should the health bar and icons be.", "healthBarAlpha",
           opacity);
    addRow("FPS Counter", "If unchecked, hides FPS Counter.", "showFPS",
           {.onChange = bound(this, &Me::onChangeFPSCounter)});
    addRow("Pause Music:", "What song do you prefer for the Pause Screen?", "pauseMusic",
           {.type = String,
            .options = {"None", "Tea Time", "Slack Water", "Night Watch"},
            .onChange = bound(this, &Me::onChangePauseMusic)});
    addRow(
        "Discord Rich Presence",
        "Uncheck this to prevent accidental leaks, it will hide the Application from your \"Playing\" box on "
        "Discord",
        "discordRPC");
    addRow(
        "Combo Stacking",
        "If unchecked, Ratings and Combo won't stack, saving on System Memory and making them easier to read",
        "comboStacking");
    BaseOptionsMenu::init();
}

int VisualsSettingsSubState::addSkinRow(const char* name, const char* description, const char* variable,
                                        const char* folder, const Function<void()>& onChange) {
    const List<std::string> skins =
        Mods::mergeAllTextsNamed("images/" + std::string(folder) + "/list.txt", Paths::getSharedPath());
    if (skins.empty()) return -1;
    const Value settings = ClientPrefs::data, standard = Value(ClientPrefs::defaultData).get(variable);
    if (!skins.contains(settings.get(variable).toText())) settings.set(variable, standard);
    skins.insert(0, standard.toText());
    addRow(name, description, variable, {.type = OptionType::String, .options = skins, .onChange = onChange});
    return int(optionsArray.size()) - 1;
}

void VisualsSettingsSubState::create() {
    createPreview();
    BaseOptionsMenu::create();
    add(notes);
    add(splashes);
}

void VisualsSettingsSubState::createPreview() {
    notes = make<FlxTypedGroup>();
    splashes = make<FlxTypedGroup>();
    const int lanes = int(Note::colArray.size());
    for (int lane = 0; lane < lanes; ++lane) {
        const auto note = make<StrumNote>(370 + 560. / lanes * lane, hiddenY, lane, 0);
        notes->add(note);

        const auto splash = make<NoteSplash>();
        splash->noteData = lane;
        splash->setPosition(note->x(), noteY);
        splash->set_visible(false);
        splash->animation->finishCallback = [shown = splash.get()](const std::string&) {
            shown->set_visible(false);
        };
        splash->rgbShader->copyValues(Note::initializeGlobalRGBShader(lane));
        splashes->add(splash);
    }
}

void VisualsSettingsSubState::changeSelection(int change) {
    BaseOptionsMenu::changeSelection(change);
    readSkinsAhead();
    const std::string& setting = curOption->variable;
    const bool isSplash = setting.starts_with("splash");
    slideNotes(isSplash || setting == "noteSkin");
    const auto first = notes->at<StrumNote>(0);
    if (isSplash && first && std::abs(first->y() - noteY) < 25) playNoteSplashes();
}

// Reads the skins before and after the selected one in the background, so that the next press doesn't stop
// the game.
void VisualsSettingsSubState::readSkinsAhead() {
    const bool isNotes = curOption->variable == "noteSkin";
    if (!isNotes && curOption->variable != "splashSkin") return;
    for (const int way : {-1, 1}) {
        const int choice = FlxMath::wrap(curOption->curOption + way, 0, int(curOption->options.size()) - 1);
        const std::string skin = curOption->options[choice];
        readImageAhead(isNotes ? Note::defaultNoteSkin + NoteSkin::postfixOf(skin)
                               : NoteSplash::DEFAULT_SKIN + NoteSplash::postfixOf(skin));
    }
}

void VisualsSettingsSubState::slideNotes(bool isShown) {
    if (std::exchange(notesShown, isShown) == isShown) return;
    notes->each<StrumNote>([&](StrumNote& note) {
        FlxTween::cancelTweensOf(&note);
        const double seconds = std::max(0.1, std::abs(note.y() / (noteY - hiddenY)) / 3);
        FlxTween::tween(&note, {{"y", isShown ? noteY : hiddenY}}, seconds, {.ease = FlxEase::quadInOut});
    });
}

void VisualsSettingsSubState::update(double elapsed) {
    BaseOptionsMenu::update(elapsed);
    // Rows must not cover the receptors, which slide in and out.
    if (const auto note = notes->at<StrumNote>(0))
        keepRowsBetween(std::max(titleBottom, note->y() + note->height()), descBox->y());
}

void VisualsSettingsSubState::changeNoteSkin(const Ref<StrumNote>& note) {
    note->set_texture(NoteSkin::choose(Note::defaultNoteSkin).key());
    note->playAnim("static");
}

void VisualsSettingsSubState::onChangeNoteSkin() {
    notes->each<StrumNote>([this](StrumNote& note) { changeNoteSkin(&note); });
    readSkinsAhead();
}

void VisualsSettingsSubState::onChangeSplashSkin() {
    splashes->each<NoteSplash>([](NoteSplash& splash) { splash.loadSplash(); });
    playNoteSplashes();
    readSkinsAhead();
}

void VisualsSettingsSubState::playNoteSplashes() {
    splashes->each<NoteSplash>([](NoteSplash& splash) {
        splash.set_visible(true);
        const std::string animation = splash.playDefaultAnim().value_or("");
        splash.set_alpha(ClientPrefs::data->splashAlpha);
        const Value entry = splash.config()["animations"].at(animation);
        const NumberPair offsets = NumberPair::from(entry.get("offsets"));
        splash.centerOffsets();
        splash.offset.set(offsets.x, offsets.y);
    });
}

void VisualsSettingsSubState::onChangePauseMusic() {
    const std::string& track = ClientPrefs::data->pauseMusic;
    if (track != "None")
        FlxG::sound->playMusic(loopedMusic(Paths::formatToSongPath(track)));
    else if (FlxG::sound->music)
        FlxG::sound->music->set_volume(0);
    changedMusic = true;
}

void VisualsSettingsSubState::onChangeFPSCounter() {
    if (RunningGame::fpsVar) RunningGame::fpsVar->visible = ClientPrefs::data->showFPS;
}

void VisualsSettingsSubState::destroy() {
    if (isDestroyed()) return;
    if (changedMusic && !OptionsState::onPlayState) playMenuMusic();
    if (notes) notes->each<StrumNote>([](StrumNote& note) { FlxTween::cancelTweensOf(&note); });
    Note::globalRgbShaders = {}; // drop them, because the next song may have other colours
    BaseOptionsMenu::destroy();
}
