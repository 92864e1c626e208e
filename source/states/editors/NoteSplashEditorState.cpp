// The note splash editor's screen: receptors, keys and messages.
#include "states/editors/NoteSplashEditorState.h"

#include "backend/Controls.h"
#include "backend/DiscordClient.h"
#include "backend/Paths.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "core/Numbers.h"
#include "flixel/FlxG.h"
#include "flixel/animation/FlxAnimationController.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/tweens/FlxTween.h"
#include "objects/Note.h"
#include "objects/NoteSplash.h"
#include "objects/StrumNote.h"
#include "states/editors/NoteSplashEditorHelpSubState.h"
#include "states/editors/content/FileDialogHandler.h"
#include "states/editors/content/addPanel.h"
#include "states/editors/content/enterEditor.h"
#include "states/editors/content/movePicture.h"
#include "states/editors/content/wantsToSave.h"

// Static, so that the next visit opens the same skin; empty until the first one.
std::optional<std::string> NoteSplashEditorState::imageSkin;

const Class& NoteSplashEditorState::classTable() {
    using Me = NoteSplashEditorState;
    static const Class& table = define<Me, MusicBeatState>("states.editors.NoteSplashEditorState")
                                    .constructor<>()
                                    .statics("imageSkin", &imageSkin)
                                    .field("strums", &Me::strums)
                                    .field("splashes", &Me::splashes)
                                    .field("config", &Me::config)
                                    .property("unsavedProgress", &Me::unsavedProgress)
                                    .field("errorText", &Me::errorText)
                                    .field("curText", &Me::curText)
                                    .field("fileDialog", &Me::fileDialog)
                                    .field("splash", &Me::splash)
                                    .field("UI", &Me::UI)
                                    .field("properUI", &Me::properUI)
                                    .field("shaderUI", &Me::shaderUI)
                                    .field("animDropDown", &Me::animDropDown)
                                    .field("curAnim", &Me::curAnim)
                                    .field("addButton", &Me::addButton)
                                    .field("curAnimText", &Me::curAnimText)
                                    .field("prefixInputText", &Me::prefixInputText)
                                    .field("indicesInputText", &Me::indicesInputText)
                                    .field("numericStepperData", &Me::numericStepperData)
                                    .field("minFpsStepper", &Me::minFpsStepper)
                                    .field("maxFpsStepper", &Me::maxFpsStepper)
                                    .field("templateButton", &Me::templateButton)
                                    .field("imageInputText", &Me::imageInputText)
                                    .field("scaleNumericStepper", &Me::scaleNumericStepper)
                                    .field("rgbCheckBox", &Me::rgbCheckBox)
                                    .field("pixelCheckBox", &Me::pixelCheckBox)
                                    .field("redEnabled", &Me::redEnabled)
                                    .field("greenEnabled", &Me::greenEnabled)
                                    .field("blueEnabled", &Me::blueEnabled)
                                    .field("redShader", &Me::redShader)
                                    .field("greenShader", &Me::greenShader)
                                    .field("blueShader", &Me::blueShader)
                                    .field("changeShader", &Me::changeShader)
                                    .field("defaultButton", &Me::defaultButton)
                                    .field("colorSteppers", &Me::colorSteppers)
                                    .field("holdingArrowsTime", &Me::holdingArrowsTime)
                                    .field("copiedOffset", &Me::copiedOffset)
                                    .method("showOutput", &Me::showOutput, {false})
                                    .method("playStrumAnim", &Me::playStrumAnim)
                                    .method("reloadImage", &Me::reloadImage)
                                    .method("saveSplash", &Me::saveSplash)
                                    .method("loadTxt", &Me::loadTxt)
                                    .staticMethod("parseTxt", &parseTxt);
    return table;
}

// The order matters: the receptors and boxes come first, and openLastSkin runs late because it
// fills imageInputText, adds to splashes and may report an error through errorText.
void NoteSplashEditorState::create() {
    fileDialog = make<FileDialogHandler>(bound(this, &NoteSplashEditorState::showOutput));
    DiscordClient::changePresence("Note Splash Editor");
    add(makeBackdrop(int(0xFF505050)));

    // Boxes are placed by the distance of their left edge from the right of the screen. Properties
    // runs from 585 to 305 and Animation from 300 to 10, which leaves a gap of 5 between them.
    const auto addBox = [this](double fromRight, double y, int width, int height, const char* tab) {
        const Ref<KelvoUIBox> box = addPanel(*this, FlxG::width - fromRight, y, width, height, {tab});
        box->set_canMinimize(false);
        return box;
    };
    properUI = addBox(585, 20, 280, 210, "Properties");
    UI = addBox(300, 20, 290, 240, "Animation");
    shaderUI = addBox(170, 270, 160, 180, "Shader");
    add(make<FlxText>(properUI->x() - 340, UI->y(), 0, "Press F1 for Help", 32));
    addReceptors();

    addProperitiesTab();
    addAnimTab();
    addShadersTab();
    constexpr double messageWidth = 600;
    errorText = make<FlxText>(FlxG::width - messageWidth - 5, 0, messageWidth, "", 16);
    errorText->set_alignment(TextAlign::Right);
    errorText->setBorderStyle(FlxTextBorderStyle::OutlineFast, FlxColor::WHITE);
    errorText->set_alpha(0);
    add(errorText);
    curText = make<FlxText>(5, 0, 0, "", 24);
    curText->setBorderStyle(FlxTextBorderStyle::Outline, FlxColor::BLACK);
    add(curText);

    enterEditor(bound(this, &NoteSplashEditorState::showOutput), work_);
    openLastSkin();
    MusicBeatState::create();
}

void NoteSplashEditorState::addReceptors() {
    strums = make<FlxTypedGroup>();
    splashes = make<FlxTypedGroup>();
    add(strums);
    // Added after the receptors, so that splashes are drawn over them.
    add(splashes);
    for (int lane = 0; lane < 4; ++lane) {
        // Lanes 0 to 3; replay and spawnSplash take the number of lanes from this group.
        const auto strum = make<StrumNote>(-273, 50, lane, 1);
        strum->playerPosition();
        strum->screenCenter(FlxAxes::Y);
        strums->add(strum);
    }
}

// Opens the skin of the last visit, or else the player's. If its settings can't be read, the editor starts
// with new ones.
void NoteSplashEditorState::openLastSkin() {
    // Cleared first, so that the splash made below can't pick up settings cached before this
    // visit.
    NoteSplash::configs.clear();
    splash = make<NoteSplash>(imageSkin.value_or(defaultSkin()));
    splash->usesSkinColors = true;
    // Takes the name back from the splash, so that the text field, the file and the next visit use
    // the skin it really holds.
    imageSkin = splash->skin;
    splashes->add(splash);
    imageInputText->set_text(*imageSkin);
    // Stays null when readConfig throws, so the last line falls back on a new config after the
    // error is shown.
    Record file{nullptr};
    try {
        file = NoteSplash::readConfig(fileOf(*imageSkin));
    } catch (const Error& error) {
        showOutput("Error: " + error.message(), true);
    }
    file_ = savePlaceOf(*imageSkin);
    setConfig(file ? file : NoteSplash::createConfig());
}

void NoteSplashEditorState::destroy() {
    // Make songs read the skins' files again, and choose the note colours for their own stage.
    NoteSplash::configs.clear();
    Note::globalRgbShaders.clear();
    fileDialog->destroy();
    MusicBeatState::destroy();
}

void NoteSplashEditorState::showOutput(const std::string& message, bool isError) {
    // A fade still running from the last message would hide the new one.
    FlxTween::cancelTweensOf(errorText);
    errorText->set_text(message);
    errorText->set_color(isError ? FlxColor::RED : FlxColor::GREEN);
    errorText->set_alpha(1);
    // Set after the text, because the height depends on the number of lines.
    errorText->set_y(FlxG::height - errorText->height());
    if (!isError) fadeOutput();
}

// Waits one second and fades for another, so the text is gone after two.
void NoteSplashEditorState::fadeOutput() { FlxTween::tween(errorText, {{"alpha", 0}}, 1, {.startDelay = 1}); }

void NoteSplashEditorState::update(double elapsed) {
    MusicBeatState::update(elapsed);
    // The button works on the typed name, so it reads Update if an animation of that name exists.
    addButton->set_label(animation(curAnimText->text()) ? "Update" : "Add");
    // Saving works even while a text field has the focus. The other keys don't, or typing a space
    // would play the splash and the arrows would move the offsets.
    if (wantsToSave())
        saveSplash();
    else if (!KelvoUIInputText::focusOn())
        takeKeys(elapsed);
    playStrums();
    showStatus();
}

namespace {
std::string textOf(const NumberPair& offsets) {
    return "[" + numberText(offsets.x) + ", " + numberText(offsets.y) + "]";
}
}

void NoteSplashEditorState::showStatus() {
    std::string text = "Copied Offsets: " + textOf(NumberPair::from(copiedOffset)) + "\nCurrent Animation: ";
    // curAnim is dereferenced inside this branch alone, since a found entry shows that it holds a
    // name.
    if (const Record entry = animation(curAnim))
        text += *curAnim + " (" + textOf(NumberPair::from(entry["offsets"])) + ")";
    else
        text += "NONE";
    curText->set_text(text);
    curText->set_y(FlxG::height - curText->height());
}

void NoteSplashEditorState::takeKeys(double elapsed) {
    if (const Record entry = animation(curAnim)) moveAnimation(entry, elapsed);
    if (controls()->BACK())
        work_.askBeforeExit(leaveEditor);
    else if (FlxG::keys->justPressed(FlxKey::F1))
        openSubState(make<NoteSplashEditorHelpSubState>());
}

// Copies, pastes, resets or shifts the offsets in the current animation's entry and plays the
// result. entry has to be the one for curAnim, which is dereferenced at the end.
void NoteSplashEditorState::moveAnimation(const Record& entry, double elapsed) {
    const auto isPressed = [](int key) { return FlxG::keys->justPressed(key); };
    // Kept for comparison: pasting the offsets that are already there plays the splash but doesn't
    // mark the work as changed.
    const NumberPair before = NumberPair::from(entry["offsets"]);
    NumberPair offsets = before;
    bool plays = isPressed(FlxKey::SPACE);
    if (holdsControl()) {
        if (isPressed(FlxKey::C)) {
            copiedOffset = offsets.list();
        } else if (isPressed(FlxKey::V) || isPressed(FlxKey::R)) {
            offsets = isPressed(FlxKey::V) ? NumberPair::from(copiedOffset) : NumberPair();
            plays = true;
        }
    }

    // Arrow steps are added on top of a paste or reset from the same frame.
    const NumberPair steps = offsetSteps(holdingArrowsTime, elapsed);
    offsets.x += steps.x;
    offsets.y += steps.y;

    if (offsets.x != before.x || offsets.y != before.y) {
        entry.set("offsets", offsets.list());
        work_.markChanged();
        plays = true;
    }
    if (plays) replay(*curAnim, entry["noteData"].toInt());
}

// Like replay, but tells the user when the animation can't be played.
bool NoteSplashEditorState::playStrumAnim(const std::string& name, int noteData) {
    if (replay(name, noteData)) return true;
    showOutput("ERROR while playing splash", true);
    fadeOutput(); // even an error fades, because the next animation may work
    return false;
}

// Plays the shared preview splash on the receptor for noteData. The name just decides whether to
// go on; which animation runs is up to spawnSplashNote, which gets the data.
bool NoteSplashEditorState::replay(const std::string& name, int noteData) {
    if (!splash->animation->exists(name)) return false;
    // A negative number counts as 0, which keeps the remainder below in range.
    const int data = std::max(0, noteData);
    // The splash may have died at the end of its last animation; spawnSplash spares it for this
    // reason.
    splash->revive();
    splash->set_visible(true);
    // Data beyond the first four repeats the lanes: with four receptors, 6 lands on receptor 2.
    splash->babyArrow = strums->at<StrumNote>(data % int(strums->length()));
    splash->spawnSplashNote(nullptr, data, false);
    // Comes after the spawn, to override any transparency that it set.
    splash->set_alpha(1);
    return true;
}

// Creates a new splash for each click, so that splashes can overlap as they do in songs.
void NoteSplashEditorState::spawnSplash(const Ref<StrumNote>& strum) {
    // Clears out finished splashes so that clicks don't pile them up, but keeps the preview
    // splash, which replay revives.
    splashes->forEachDead([this](const Ref<FlxBasic>& ended) {
        if (ended != splash) splashes->remove(ended, true);
    });
    const auto newSplash = make<NoteSplash>(imageSkin);
    newSplash->usesSkinColors = true;
    newSplash->set_frames(splash->frames()); // removes the animations that were loaded from the file
    // Uses the settings as edited, saved or not. It has to follow the new frames, which would
    // remove animations set up before them.
    newSplash->set_config(config);
    const int lane = strum->noteData, lanes = int(strums->length());
    // The first choice is the lane's own number. If the config maps just the second one, that is
    // used: lane 1 without data 1 but with data 5 plays 5.
    const bool hasOnlySecond = !newSplash->noteDataMap.has(lane) && newSplash->noteDataMap.has(lane + lanes);
    newSplash->babyArrow = strum;
    newSplash->spawnSplashNote(nullptr, hasOnlySecond ? lane + lanes : lane);
    newSplash->set_alpha(1);
    splashes->add(newSplash);
}

void NoteSplashEditorState::playStrums() {
    // A click that belongs to a widget mustn't spawn a splash on a receptor behind it.
    const bool isFree = !Widget::ownsPointer();
    strums->each<StrumNote>([&](StrumNote& strum) {
        // Runs each frame, so a receptor falls back to rest as soon as the pointer leaves it.
        if (!isFree || !FlxG::mouse->overlaps(Ref<FlxBasic>(&strum))) return strum.playAnim("static");
        if (FlxG::mouse->justPressed()) {
            strum.playAnim("confirm", true);
            spawnSplash(&strum);
        } else if (strum.animation->name() == "static") {
            // Reached from rest alone, so that hovering doesn't cut off the confirm animation
            // after a click.
            strum.playAnim("pressed");
        }
    });
}
