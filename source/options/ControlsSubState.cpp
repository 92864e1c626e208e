#include "options/ControlsSubState.h"

#include "backend/ClientPrefs.h"
#include "backend/Controls.h"
#include "backend/DiscordClient.h"
#include "backend/Language.h"
#include "backend/Paths.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/math/FlxMath.h"
#include "flixel/tweens/FlxTween.h"
#include "objects/Alphabet.h"
#include "objects/AttachedSprite.h"
#include "options/FadingRows.h"
#include "options/KeyPrompt.h"

std::string ControlsSubState::defaultKey = "Reset to Default Keys";

const Class& ControlsSubState::classTable() {
    using Me = ControlsSubState;
    static const Class& table = define<Me, MusicBeatSubstate>("options.ControlsSubState")
                                    .constructor<>()
                                    .statics("defaultKey", &defaultKey)
                                    .field("curSelected", &Me::curSelected)
                                    .field("curAlt", &Me::curAlt)
                                    .needed("options", &Me::options)
                                    .field("curOptions", &Me::curOptions)
                                    .field("bg", &Me::bg)
                                    .field("grpDisplay", &Me::grpDisplay)
                                    .field("grpBlacks", &Me::grpBlacks)
                                    .field("grpOptions", &Me::grpOptions)
                                    .field("grpBinds", &Me::grpBinds)
                                    .field("selectSpr", &Me::selectSpr)
                                    .field("onKeyboardMode", &Me::onKeyboardMode)
                                    .field("controllerSpr", &Me::controllerSpr)
                                    .property("binding", &Me::binding)
                                    .field("timeForMoving", &Me::timeForMoving)
                                    .method("createTexts", &Me::createTexts)
                                    .method("updateText", &Me::updateText, {0})
                                    .method("updateAlt", &Me::updateAlt, {false})
                                    .method("swapMode", &Me::swapMode)
                                    .method("updateBind", &Me::updateBind)
                                    .method("closeBinding", &Me::closeBinding);
    return table;
}

// An entry of `options`. An entry without a label is an empty line. An entry with a label but no action is a
// header, or the row that restores the defaults.
struct ControlsSubState::Row {
    bool isForPads; // whether the row is also shown for gamepads; keyboards have all rows
    std::string label, action, fullName;

    explicit Row(const List<Value>& entry)
        : isForPads(entry[0].toBool()), label(entry[1].to<std::string>()), action(entry[2].to<std::string>()),
          fullName(entry[3].to<std::string>()) {}
    bool isSelectable() const { return !action.empty() || label == defaultKey; }
};

ControlsSubState::ControlsSubState() {
    using Entry = List<Value>;
    options = {
        Entry{true, "NOTES"},
        Entry{true, "Left", "note_left", "Note Left"},
        Entry{true, "Down", "note_down", "Note Down"},
        Entry{true, "Up", "note_up", "Note Up"},
        Entry{true, "Right", "note_right", "Note Right"},
        Entry{true},
        Entry{true, "UI"},
        Entry{true, "Left", "ui_left", "UI Left"},
        Entry{true, "Down", "ui_down", "UI Down"},
        Entry{true, "Up", "ui_up", "UI Up"},
        Entry{true, "Right", "ui_right", "UI Right"},
        Entry{true},
        Entry{true, "Reset", "reset", "Reset"},
        Entry{true, "Accept", "accept", "Accept"},
        Entry{true, "Back", "back", "Back"},
        Entry{true, "Pause", "pause", "Pause"},
        Entry{false},
        Entry{false, "VOLUME"},
        Entry{false, "Mute", "volume_mute", "Volume Mute"},
        Entry{false, "Up", "volume_up", "Volume Up"},
        Entry{false, "Down", "volume_down", "Volume Down"},
        Entry{false},
        Entry{false, "DEBUG"},
        Entry{false, "Key 1", "debug_1", "Debug Key #1"},
        Entry{false, "Key 2", "debug_2", "Debug Key #2"},
        Entry{true},
        Entry{true},
        Entry{true, defaultKey},
    };
}

namespace {
constexpr int gamepadColor = int(0xFFFD7194), keyboardColor = int(0xFF7192FD);
constexpr double columnWidth = 300;

// Checks fixed keys instead of the player's bindings, so that this page always works.
bool isPressed(int key, std::initializer_list<int> buttons) {
    return FlxG::keys->justPressed(key) ||
           std::ranges::any_of(buttons, [](int button) { return FlxG::gamepads->anyJustPressed(button); });
}
}

void ControlsSubState::create() {
    DiscordClient::changePresence("Controls Menu");
    onKeyboardMode = !controls()->controllerMode;
    add(bg = makeBackdrop(onKeyboardMode ? keyboardColor : gamepadColor));
    add(makeGrid());
    add(grpDisplay = make<FadingRows>());
    add(grpOptions = make<FadingRows>());
    add(grpBlacks = make<FadingRows>());
    selectSpr = make<AttachedSprite>();
    selectSpr->makeGraphic(250, 78);
    selectSpr->copyAlpha = false;
    selectSpr->set_alpha(0.75);
    add(selection_ = make<FadingRows>());
    selection_->add(selectSpr);
    add(grpBinds = make<FadingRows>());
    // Let rows fade out only above the screen. The names of keys have a smaller `y` than their labels, so
    // they would fade out earlier at the top.
    for (const Ref<FadingRows>& group : {grpDisplay, grpOptions, grpBlacks, grpBinds}) group->top = -120;

    controllerSpr = make<FlxSprite>(50, 40);
    controllerSpr->loadGraphic(Paths::image("controllertype"), true, 82, 60);
    controllerSpr->animation->add("keyboard", {0}, 1, false);
    controllerSpr->animation->add("gamepad", {1}, 1, false);
    controllerSpr->animation->play(onKeyboardMode ? "keyboard" : "gamepad");
    controllerSpr->set_antialiasing(ClientPrefs::data->antialiasing);
    add(controllerSpr);
    const auto hint = make<Alphabet>(60, 90, "CTRL", false);
    hint->set_alignment(Alignment::Centered);
    hint->setScale(0.4);
    add(hint);
    createTexts();
    MusicBeatSubstate::create();
}

void ControlsSubState::createTexts() {
    for (const Ref<FadingRows>& group : {grpDisplay, grpOptions, grpBlacks, grpBinds}) {
        const List<Ref<FlxBasic>> old = group->members.copy();
        group->clear();
        for (const Ref<FlxBasic>& member : old) member->destroy();
    }
    curOptions = {};
    int line = 0;
    for (int i = 0; i < int(options.size()); ++i) {
        if (!options[i]) continue;
        const Row row(options[i]);
        if (!onKeyboardMode && !row.isForPads) continue;
        lastLine_ = line++;
        if (row.label.empty()) continue;
        if (row.isSelectable()) curOptions.push(i);
        const Ref<Alphabet> label = addText(row, lastLine_);
        if (!row.action.empty()) addKeys(label);
    }
    updateText();
}

// Puts the text below the screen. From there, it moves up to its line.
static void enterFromBelow(Alphabet& text, int line) {
    text.isMenuItem = true;
    text.changeX = false;
    text.distancePerItem.set(text.distancePerItem.x(), 60);
    text.targetY = text.ID = line;
    text.snapToPosition();
    text.set_y(text.y() + 2 * FlxG::height);
}

Ref<Alphabet> ControlsSubState::addText(const Row& row, int line) {
    const bool isHeader = !row.isSelectable(), isCentered = row.action.empty();
    const std::string key = isHeader ? "keygroup_" + row.label : "key_" + row.action;
    const auto text = make<Alphabet>(475, 300, Language::getPhrase(key, row.label), !isHeader);
    if (isCentered) {
        text->set_x((FlxG::width - text->width()) / 2);
        text->startPosition.set(text->startPosition.x(), text->startPosition.y() - 55);
    } else {
        text->set_alignment(Alignment::Right);
    }
    enterFromBelow(*text, line);
    (isHeader ? grpDisplay : grpOptions)->add(text);
    return text;
}

void ControlsSubState::addKeys(const Ref<Alphabet>& label) {
    for (const int column : {0, 1}) {
        const auto text = make<Alphabet>(560 + columnWidth * column, 248, "", false);
        enterFromBelow(*text, label->targetY);
        text->ID = grpOptions->length() - 1;
        grpBinds->add(text);
        updateBind(grpBinds->length() - 1);

        const auto box = make<AttachedSprite>();
        box->makeGraphic(250, 78, FlxColor::BLACK);
        box->alphaMult = 0.4;
        box->sprTracker = label;
        box->xAdd = 75 + columnWidth * column;
        box->yAdd = -6;
        grpBlacks->add(box);
    }
}

ControlsSubState::Row ControlsSubState::selectable(int index) const {
    return Row(options[curOptions[index]]);
}

int ControlsSubState::firstKeyIndex(int index) const {
    for (int i = 0; i < grpBinds->length(); ++i)
        if (grpBinds->at<Alphabet>(i)->ID == index) return i;
    return -1;
}

const Map& ControlsSubState::bindings() const {
    return onKeyboardMode ? ClientPrefs::keyBinds : ClientPrefs::gamepadBinds;
}

List<int> ControlsSubState::codesOf(const std::string& action) const {
    if (const auto codes = bindings()[action].to<List<int>>()) return codes;
    const Map& defaults = onKeyboardMode ? ClientPrefs::defaultKeys : ClientPrefs::defaultButtons;
    const auto codes = defaults[action].to<List<int>>();
    return codes ? codes.copy() : List<int>();
}

void ControlsSubState::updateBind(int index) {
    const auto text = grpBinds->at<Alphabet>(index);
    const List<int> codes = codesOf(selectable(text->ID).action);
    const int column = index % 2;
    showKey(text, column < int(codes.size()) ? codes[column] : FlxKey::NONE, !onKeyboardMode, 230);
}

void ControlsSubState::updateText(int move) {
    curSelected = FlxMath::wrap(curSelected + move, 0, int(curOptions.size()) - 1);
    const int line = curOptions.empty() ? 0 : grpOptions->at<Alphabet>(curSelected)->ID;
    // Near both ends of the list, the selection moves instead of the rows.
    constexpr int above = 3, below = 4;
    const int shift = line < above ? above - line : std::min(0, lastLine_ - below - line);
    for (const Ref<FadingRows>& group : {grpDisplay, grpOptions})
        group->each<Alphabet>([&](Alphabet& text) { text.targetY = text.ID - line - shift; });
    grpOptions->each<Alphabet>([&](Alphabet& text) { text.set_alpha(text.ID == line ? 1 : 0.6); });
    grpBinds->each<Alphabet>([&](Alphabet& text) {
        const auto label = grpOptions->at<Alphabet>(text.ID);
        text.targetY = label->targetY;
        text.set_alpha(label->alpha());
    });
    updateAlt();
    playSound("scrollMenu");
}

void ControlsSubState::updateAlt(bool doSwap) {
    if (doSwap) {
        curAlt = !curAlt;
        playSound("scrollMenu");
    }
    const int keys = firstKeyIndex(curSelected);
    selectSpr->sprTracker = keys < 0 ? nullptr : grpBlacks->at<AttachedSprite>(keys + curAlt);
    selectSpr->set_visible(bool(selectSpr->sprTracker));
    grpBlacks->update(0); // move the boxes and the selection to their places before the next frame is drawn
    selectSpr->update(0);
}

void ControlsSubState::swapMode() {
    onKeyboardMode = !onKeyboardMode;
    FlxTween::cancelTweensOf(bg);
    FlxTween::color(bg, 0.5, bg->color(), onKeyboardMode ? keyboardColor : gamepadColor);
    curSelected = 0;
    curAlt = false;
    controllerSpr->animation->play(onKeyboardMode ? "keyboard" : "gamepad");
    createTexts();
}

void ControlsSubState::update(double elapsed) {
    MusicBeatSubstate::update(elapsed);
    if (timeForMoving > 0)
        timeForMoving = std::max(0.0, timeForMoving - elapsed);
    else if (prompt_)
        bindKey(elapsed);
    else
        takeKeys();
}

void ControlsSubState::takeKeys() {
    using Pad = FlxGamepadInputID;
    if (isPressed(FlxKey::ESCAPE, {Pad::B})) return close();
    if (isPressed(FlxKey::CONTROL, {Pad::LEFT_SHOULDER, Pad::RIGHT_SHOULDER})) swapMode();
    if (isPressed(FlxKey::LEFT, {Pad::DPAD_LEFT, Pad::LEFT_STICK_DIGITAL_LEFT}) ||
        isPressed(FlxKey::RIGHT, {Pad::DPAD_RIGHT, Pad::LEFT_STICK_DIGITAL_RIGHT}))
        updateAlt(true);
    if (isPressed(FlxKey::UP, {Pad::DPAD_UP, Pad::LEFT_STICK_DIGITAL_UP}))
        updateText(-1);
    else if (isPressed(FlxKey::DOWN, {Pad::DPAD_DOWN, Pad::LEFT_STICK_DIGITAL_DOWN}))
        updateText(1);
    if (curOptions.empty() || !isPressed(FlxKey::ENTER, {Pad::START, Pad::A})) return;
    const Row row = selectable(curSelected);
    if (row.action.empty())
        resetKeys();
    else
        add(prompt_ = make<KeyPrompt>(row.fullName,
                                      std::vector{grpDisplay, grpOptions, grpBlacks, grpBinds, selection_}));
}

void ControlsSubState::resetKeys() {
    ClientPrefs::resetKeys(!onKeyboardMode);
    ClientPrefs::reloadVolumeKeys();
    createTexts();
    playSound("cancelMenu");
}

void ControlsSubState::bindKey(double elapsed) {
    const KeyPrompt::Answer answer = prompt_->poll(elapsed, !onKeyboardMode);
    if (answer == KeyPrompt::Answer::None) return;
    if (answer != KeyPrompt::Answer::Cancel) {
        const std::string action = selectable(curSelected).action;
        const List<int> codes = codesOf(action);
        while (codes.size() < 2) codes.push(FlxKey::NONE);
        if (codes[!curAlt] == prompt_->code) codes.set(!curAlt, FlxKey::NONE);
        codes.set(curAlt, prompt_->code);
        bindings().set(action, codes); // store the list, because `codes` may be a copy
        ClientPrefs::clearInvalidKeys(action);
        for (const int column : {0, 1}) updateBind(firstKeyIndex(curSelected) + column);
    }
    closeBinding();
}

void ControlsSubState::closeBinding() { KeyPrompt::close(prompt_, *this); }

void ControlsSubState::destroy() {
    prompt_ = nullptr;
    MusicBeatSubstate::destroy();
}
