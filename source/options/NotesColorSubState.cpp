// Shows the colour editor and handles the selection of a colour. NotesColorSubStateControls.cpp handles
// changes to the selected colour.
#include "options/NotesColorSubState.h"

#include "backend/ClientPrefs.h"
#include "backend/Controls.h"
#include "backend/CurrentSong.h"
#include "backend/DiscordClient.h"
#include "backend/Language.h"
#include "backend/Paths.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/Label.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/math/FlxMath.h"
#include "objects/Alphabet.h"
#include "objects/Note.h"
#include "objects/StrumNote.h"
#include "options/ControllerPointer.h"

const Class& NotesColorSubState::classTable() {
    using Me = NotesColorSubState;
    static const Class& table = define<Me, MusicBeatSubstate>("options.NotesColorSubState")
                                    .constructor<>()
                                    .field("onModeColumn", &Me::onModeColumn)
                                    .field("curSelectedMode", &Me::curSelectedMode)
                                    .field("curSelectedNote", &Me::curSelectedNote)
                                    .field("onPixel", &Me::onPixel)
                                    .field("dataArray", &Me::dataArray)
                                    .field("hexTypeLine", &Me::hexTypeLine)
                                    .field("hexTypeNum", &Me::hexTypeNum)
                                    .field("hexTypeVisibleTimer", &Me::hexTypeVisibleTimer)
                                    .field("copyButton", &Me::copyButton)
                                    .field("pasteButton", &Me::pasteButton)
                                    .field("colorGradient", &Me::colorGradient)
                                    .field("colorGradientSelector", &Me::colorGradientSelector)
                                    .field("colorPalette", &Me::colorPalette)
                                    .field("colorWheel", &Me::colorWheel)
                                    .field("colorWheelSelector", &Me::colorWheelSelector)
                                    .field("alphabetR", &Me::alphabetR)
                                    .field("alphabetG", &Me::alphabetG)
                                    .field("alphabetB", &Me::alphabetB)
                                    .field("alphabetHex", &Me::alphabetHex)
                                    .field("modeBG", &Me::modeBG)
                                    .field("notesBG", &Me::notesBG)
                                    .field("controllerPointer", &Me::controllerPointer)
                                    .field("_lastControllerMode", &Me::_lastControllerMode)
                                    .field("tipTxt", &Me::tipTxt)
                                    .field("_storedColor", &Me::_storedColor)
                                    .field("holdingOnObj", &Me::holdingOnObj)
                                    .field("allowedTypeKeys", &Me::allowedTypeKeys)
                                    .field("skinNote", &Me::skinNote)
                                    .field("modeNotes", &Me::modeNotes)
                                    .field("myNotes", &Me::myNotes)
                                    .field("bigNote", &Me::bigNote)
                                    .method("spawnNotes", &Me::spawnNotes)
                                    .method("updateNotes", &Me::updateNotes, {false})
                                    .method("changeSelectionMode", &Me::changeSelectionMode, {0})
                                    .method("changeSelectionNote", &Me::changeSelectionNote, {0})
                                    .method("updateTip", &Me::updateTip)
                                    .method("getShader", &Me::getShader)
                                    .method("getShaderColor", &Me::getShaderColor)
                                    .method("setShaderColor", &Me::setShaderColor)
                                    .method("pointerX", &Me::pointerX)
                                    .method("pointerY", &Me::pointerY)
                                    .method("pointerFlxPoint", &Me::pointerFlxPoint)
                                    .method("pointerOverlaps", &Me::pointerOverlaps)
                                    .method("makeColorAlphabet", &Me::makeColorAlphabet, {0, 0})
                                    .method("updateColors", &Me::updateColors, {nullptr})
                                    .method("centerHexTypeLine", &Me::centerHexTypeLine);
    return table;
}

namespace {
constexpr int parts = 3;
}

void NotesColorSubState::create() {
    DiscordClient::changePresence("Note Colors Menu");
    onPixel = CurrentSong::isPixelStage();
    add(makeBackdrop(int(0xFFEA71FD)));
    add(makeGrid());
    add(modeBG = makeBox(215, 85, 315, 115, FlxColor::BLACK, 0.4));
    add(notesBG = makeBox(140, 190, 480, 125, FlxColor::BLACK, 0.4));
    modeBG->set_visible(false);
    notesBG->set_visible(false);
    add(modeNotes = make<FlxTypedGroup>());
    add(myNotes = make<FlxTypedGroup>());
    createControls();
    spawnNotes();
    updateNotes(true);
    playSound("scrollMenu", 0.6);
    createTips();
    add(controllerPointer = make<ControllerPointer>());
    _lastControllerMode = controls()->controllerMode;
    FlxG::mouse->set_visible(!_lastControllerMode);
    controllerPointer->set_visible(_lastControllerMode);
    MusicBeatSubstate::create();
}

void NotesColorSubState::createTips() {
    add(makeLabel(20, 660, 0,
                  Language::getPhrase("note_colors_tip", "Press RESET to Reset the selected Note Part."), 16,
                  TextAlign::Left, 2));
    add(tipTxt = makeLabel(20, 684, 0, "", 16, TextAlign::Left, 2));
    updateTip();
}

void NotesColorSubState::updateTip() {
    const bool isForPads = controls()->controllerMode;
    const std::string key = isForPads ? Language::getPhrase("note_colors_shoulder", "Left Shoulder Button")
                                      : Language::getPhrase("note_colors_shift", "Shift");
    tipTxt->set_text(Language::getPhrase(
        "note_colors_hold_tip", "Hold {1} + Press RESET key to fully reset the selected Note.", {key}));
}

void NotesColorSubState::spawnNotes() {
    dataArray = onPixel ? ClientPrefs::data->arrowRGBPixel : ClientPrefs::data->arrowRGB;
    // Set the style first, because the notes and palettes below are created in it.
    if (onPixel) CurrentSong::set_stageUI("pixel");
    for (const Ref<FlxTypedGroup>& group : {modeNotes, myNotes}) {
        const List<Ref<FlxBasic>> old = group->members.copy();
        group->clear();
        for (const Ref<FlxBasic>& member : old) member->destroy();
    }
    for (const Ref<FlxSprite>& old : {skinNote, Ref<FlxSprite>(bigNote)}) {
        if (!old) continue;
        remove(old, true);
        old->destroy();
    }

    const auto picture = [](double x, double y, double width, bool isPixel, int frame) {
        const auto sprite = make<FlxSprite>(x, y);
        const int cell = isPixel ? 17 : 160;
        sprite->loadGraphic(Paths::image(isPixel ? "noteColorMenu/notePixel" : "noteColorMenu/note"), true,
                            cell, cell);
        sprite->set_antialiasing(ClientPrefs::data->antialiasing && !isPixel);
        sprite->setGraphicSize(width);
        sprite->updateHitbox();
        sprite->animation->add("anim", {frame}, 24, true);
        sprite->animation->play("anim", true);
        return sprite;
    };
    add(skinNote = picture(48, 32, 68, !onPixel, 0));
    for (int i = 0; i < parts; ++i) {
        const auto part = picture(230 + 100 * i, 100, 85, onPixel, i);
        part->ID = i;
        modeNotes->add(part);
    }

    Note::globalRgbShaders = {};
    const int count = int(dataArray.size());
    for (int i = 0; i < count; ++i) {
        const auto receptor = make<StrumNote>(150 + 480. / count * i, 200, i, 0);
        receptor->useRGBShader = true;
        receptor->setGraphicSize(102);
        receptor->updateHitbox();
        receptor->ID = i;
        myNotes->add(receptor);
    }
    bigNote = make<Note>(0, 0, nullptr, false, true);
    bigNote->setPosition(250, 325);
    bigNote->setGraphicSize(250);
    bigNote->updateHitbox();
    for (int i = 0; i < int(Note::colArray.size()); ++i) {
        const std::string name = "note" + std::to_string(i);
        if (onPixel)
            bigNote->animation->add(name, {i + 4}, 24, true);
        else
            bigNote->animation->addByPrefix(name, Note::colArray[i] + "0", 24, true);
    }
    insert(int(members.indexOf(myNotes)) + 1, bigNote);
    updateBigNotePalette();
    _storedColor = getShaderColor();
    CurrentSong::set_stageUI("normal");
}

// Gives the large note the colours of the selected direction.
void NotesColorSubState::updateBigNotePalette() {
    const Ref<RGBPalette> palette = getShader();
    if (!palette) return;
    bigNote->rgbShader()->parent = palette;
    bigNote->shader = palette->shader;
}

Ref<RGBPalette> NotesColorSubState::getShader() const { return Note::globalRgbShaders[curSelectedNote]; }

int NotesColorSubState::getShaderColor() const {
    const List<int> colors = dataArray[curSelectedNote];
    return colors ? colors[curSelectedMode] : 0;
}

void NotesColorSubState::setShaderColor(int color) {
    if (const List<int> colors = dataArray[curSelectedNote]) colors.set(curSelectedMode, color);
}

void NotesColorSubState::updateNotes(bool instant) {
    modeNotes->each<FlxSprite>(
        [this](FlxSprite& part) { part.set_alpha(part.ID == curSelectedMode ? 1 : 0.6); });
    myNotes->each<StrumNote>([&](StrumNote& note) {
        const bool isSelected = note.ID == curSelectedNote;
        const std::string wanted = isSelected ? "confirm" : "pressed";
        note.set_alpha(isSelected ? 1 : 0.6);
        if (note.animation->name() != wanted) note.playAnim(wanted, true);
        if (instant) note.animation->finish();
    });
    bigNote->animation->play("note" + std::to_string(curSelectedNote), true);
    updateColors();
}

void NotesColorSubState::changeSelectionMode(int change) {
    curSelectedMode = FlxMath::wrap(curSelectedMode + change, 0, parts - 1);
    modeBG->set_visible(true);
    notesBG->set_visible(false);
    updateNotes();
    playSound("scrollMenu");
}

void NotesColorSubState::changeSelectionNote(int change) {
    curSelectedNote = FlxMath::wrap(curSelectedNote + change, 0, int(dataArray.size()) - 1);
    modeBG->set_visible(false);
    notesBG->set_visible(true);
    updateBigNotePalette();
    updateNotes();
    playSound("scrollMenu");
}

void NotesColorSubState::togglePixelArt() {
    onPixel = !onPixel;
    spawnNotes();
    updateNotes(true);
    playSound("scrollMenu", 0.6);
}

double NotesColorSubState::pointerX() const {
    return controls()->controllerMode ? controllerPointer->x() : FlxG::mouse->x();
}
double NotesColorSubState::pointerY() const {
    return controls()->controllerMode ? controllerPointer->y() : FlxG::mouse->y();
}
Ref<FlxPoint> NotesColorSubState::pointerFlxPoint() const {
    return controls()->controllerMode ? controllerPointer->getScreenPosition()
                                      : FlxG::mouse->getScreenPosition();
}
bool NotesColorSubState::pointerOverlaps(const Ref<FlxBasic>& target) const {
    return controls()->controllerMode ? controllerPointer->overlaps(target) : FlxG::mouse->overlaps(target);
}

void NotesColorSubState::update(double elapsed) {
    if (controls()->BACK()) {
        FlxG::mouse->set_visible(false);
        playSound("cancelMenu");
        return close();
    }
    MusicBeatSubstate::update(elapsed);
    const bool isNewPad = detectDevice();
    controllerPointer->resetStick();
    if (controls()->controllerMode) controllerPointer->followStick(elapsed);
    const bool isPressed = (controls()->controllerMode && controls()->ACCEPT()) || FlxG::mouse->justPressed();
    const bool isMoved = FlxG::mouse->justMoved() || controllerPointer->isMoving();

    if (FlxG::keys->justPressed(FlxKey::CONTROL)) togglePixelArt();
    if (hexTypeNum > -1)
        typeHex(elapsed);
    else if (!isNewPad)
        navigate();
    updateButtons(isMoved, isPressed);
    if (isPressed) press();
    if (holdingOnObj)
        drag(isMoved || isPressed);
    else if (hexTypeNum < 0 && controls()->RESET())
        reset();
}

bool NotesColorSubState::detectDevice() {
    bool& isForPads = controls()->controllerMode;
    if (FlxG::gamepads->anyJustPressed(FlxGamepadInputID::ANY))
        isForPads = true;
    else if (FlxG::mouse->justPressed() || FlxG::mouse->justMoved())
        isForPads = false;
    if (std::exchange(_lastControllerMode, isForPads) == isForPads) return false;
    FlxG::mouse->set_visible(!isForPads);
    controllerPointer->set_visible(isForPads);
    if (isForPads) controllerPointer->setPosition(FlxG::mouse->x(), FlxG::mouse->y());
    holdingOnObj = nullptr; // a drag doesn't continue with another device
    updateTip();
    return isForPads;
}

void NotesColorSubState::navigate() {
    hexTypeLine->set_visible(false);
    const bool isLeft = controllerPointer->stickX == 0 && controls()->UI_LEFT_P(),
               isRight = controllerPointer->stickX == 0 && controls()->UI_RIGHT_P();
    if (controllerPointer->stickY == 0 && (controls()->UI_UP_P() || controls()->UI_DOWN_P())) {
        onModeColumn = !onModeColumn;
        modeBG->set_visible(onModeColumn);
        notesBG->set_visible(!onModeColumn);
    }
    if (!isLeft && !isRight) return;
    const int step = isLeft ? -1 : 1;
    if (onModeColumn)
        changeSelectionMode(step);
    else
        changeSelectionNote(step);
}

void NotesColorSubState::press() {
    setTyping(-1);
    if (pointerOverlaps(modeNotes)) return pick(modeNotes, curSelectedMode, true);
    if (pointerOverlaps(myNotes)) return pick(myNotes, curSelectedNote, false);
    if (pointerOverlaps(colorWheel)) return hold(colorWheel);
    if (pointerOverlaps(colorGradient)) return hold(colorGradient);
    if (pointerOverlaps(colorPalette)) return pickFromPalette();
    if (pointerOverlaps(skinNote)) return togglePixelArt();
    if (isOnHexField()) return startTyping();
    holdingOnObj = nullptr;
}

void NotesColorSubState::pick(const Ref<FlxTypedGroup>& group, int& selected, bool isMode) {
    group->each<FlxSprite>([&](FlxSprite& sprite) {
        if (sprite.ID == selected || !pointerOverlaps(&sprite)) return;
        modeBG->set_visible(false);
        notesBG->set_visible(false);
        selected = sprite.ID;
        onModeColumn = isMode;
        updateBigNotePalette();
        updateNotes();
        playSound("scrollMenu", 0.6);
    });
}

void NotesColorSubState::reset() {
    const Ref<SaveVariables> standard = ClientPrefs::defaultData;
    const List<int> colors = (onPixel ? standard->arrowRGBPixel : standard->arrowRGB)[curSelectedNote];
    if (!colors) return;
    const int selected = curSelectedMode;
    if (FlxG::keys->pressed(FlxKey::SHIFT) || FlxG::gamepads->anyPressed(FlxGamepadInputID::LEFT_SHOULDER))
        for (curSelectedMode = 0; curSelectedMode < parts; ++curSelectedMode) {
            setShaderColor(colors[curSelectedMode]);
            updateColors();
        }
    curSelectedMode = selected;
    setShaderColor(colors[curSelectedMode]);
    playSound("cancelMenu", 0.6);
    updateColors();
}

void NotesColorSubState::destroy() {
    if (isDestroyed()) return;
    setTyping(-1);
    Note::globalRgbShaders = {}; // drop them, because the next song may have other colours
    MusicBeatSubstate::destroy();
}
