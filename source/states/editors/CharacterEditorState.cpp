#include "states/editors/CharacterEditorState.h"

#include "backend/ClientPrefs.h"
#include "backend/DiscordClient.h"
#include "backend/KelvoCamera.h"
#include "backend/Paths.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "flixel/FlxG.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flxanimate/KelvoFlxAnimate.h"
#include "objects/Bar.h"
#include "objects/Character.h"
#include "objects/HealthIcon.h"
#include "states/editors/content/FileDialogHandler.h"
#include "states/editors/content/OutputLine.h"
#include "states/editors/content/addHelp.h"
#include "states/editors/content/addPanel.h"
#include "states/editors/content/enterEditor.h"

#include <tuple>

const Class& CharacterEditorState::classTable() {
    using Me = CharacterEditorState;
    static const Class& table = define<Me, MusicBeatState>("states.editors.CharacterEditorState")
                                    .constructor<std::optional<std::string>, bool>({nullptr, true})
                                    .field("character", &Me::character)
                                    .field("ghost", &Me::ghost)
                                    .field("animateGhost", &Me::animateGhost)
                                    .field("animateGhostImage", &Me::animateGhostImage)
                                    .field("cameraFollowPointer", &Me::cameraFollowPointer)
                                    .field("silhouettes", &Me::silhouettes)
                                    .field("dadPosition", &Me::dadPosition)
                                    .field("bfPosition", &Me::bfPosition)
                                    .field("helpBg", &Me::helpBg)
                                    .field("helpTexts", &Me::helpTexts)
                                    .field("cameraZoomText", &Me::cameraZoomText)
                                    .field("frameAdvanceText", &Me::frameAdvanceText)
                                    .field("outputTxt", &Me::outputTxt)
                                    .field("healthBar", &Me::healthBar)
                                    .field("healthIcon", &Me::healthIcon)
                                    .field("_char", &Me::_char)
                                    .field("_goToPlayState", &Me::_goToPlayState)
                                    .field("anims", &Me::anims)
                                    .field("curAnim", &Me::curAnim)
                                    .field("animsTxt", &Me::animsTxt)
                                    .field("selectedFormat", &Me::selectedFormat)
                                    .field("camEditor", &Me::camEditor)
                                    .field("camHUD", &Me::camHUD)
                                    .field("UI_box", &Me::UI_box)
                                    .field("UI_characterbox", &Me::UI_characterbox)
                                    .property("unsavedProgress", &Me::unsavedProgress)
                                    .field("ghostAlpha", &Me::ghostAlpha)
                                    .field("copiedOffset", &Me::copiedOffset)
                                    .field("undoOffsets", &Me::undoOffsets)
                                    .field("holdingArrowsTime", &Me::holdingArrowsTime)
                                    .field("holdingFrameTime", &Me::holdingFrameTime)
                                    .field("fileDialog", &Me::fileDialog)
                                    .field("check_player", &Me::check_player)
                                    .field("charDropDown", &Me::charDropDown)
                                    .field("characterList", &Me::characterList)
                                    .field("animationDropDown", &Me::animationDropDown)
                                    .field("animationInputText", &Me::animationInputText)
                                    .field("animationNameInputText", &Me::animationNameInputText)
                                    .field("animationIndicesInputText", &Me::animationIndicesInputText)
                                    .field("animationFramerate", &Me::animationFramerate)
                                    .field("animationLoopCheckBox", &Me::animationLoopCheckBox)
                                    .field("imageInputText", &Me::imageInputText)
                                    .field("healthIconInputText", &Me::healthIconInputText)
                                    .field("vocalsInputText", &Me::vocalsInputText)
                                    .field("singDurationStepper", &Me::singDurationStepper)
                                    .field("scaleStepper", &Me::scaleStepper)
                                    .field("positionXStepper", &Me::positionXStepper)
                                    .field("positionYStepper", &Me::positionYStepper)
                                    .field("positionCameraXStepper", &Me::positionCameraXStepper)
                                    .field("positionCameraYStepper", &Me::positionCameraYStepper)
                                    .field("healthColorStepperR", &Me::healthColorStepperR)
                                    .field("healthColorStepperG", &Me::healthColorStepperG)
                                    .field("healthColorStepperB", &Me::healthColorStepperB)
                                    .field("flipXCheckBox", &Me::flipXCheckBox)
                                    .field("noAntialiasingCheckBox", &Me::noAntialiasingCheckBox)
                                    .method("UIEvent", &Me::UIEvent)
                                    .method("showOutput", &Me::showOutput, {false})
                                    .staticMethod("predictCharacterIsNotPlayer", &predictCharacterIsNotPlayer)
                                    .method("addCharacter", &Me::addCharacter, {false})
                                    .method("loadTemplate", &Me::loadTemplate)
                                    .method("reloadCharacterImage", &Me::reloadCharacterImage)
                                    .method("reloadCharacterDropDown", &Me::reloadCharacterDropDown)
                                    .method("reloadCharacterOptions", &Me::reloadCharacterOptions)
                                    .method("updateCharacterPositions", &Me::updateCharacterPositions)
                                    .method("updateHealthBar", &Me::updateHealthBar)
                                    .method("updatePresence", &Me::updatePresence)
                                    .method("updatePointerPos", &Me::updatePointerPos, {true})
                                    .method("saveCharacter", &Me::saveCharacter)
                                    .method("reloadAnimList", &Me::reloadAnimList)
                                    .method("reloadAnimationDropDown", &Me::reloadAnimationDropDown)
                                    .method("updateText", &Me::updateText)
                                    .method("addOrUpdateAnimation", &Me::addOrUpdateAnimation)
                                    .method("removeAnimation", &Me::removeAnimation)
                                    .method("makeGhost", &Me::makeGhost);
    return table;
}

void CharacterEditorState::init(const std::optional<std::string>& character, bool goToPlayState) {
    _char = character.value_or(Character::DEFAULT_CHARACTER);
    _goToPlayState = goToPlayState;
    MusicBeatState::init();
}

void CharacterEditorState::create() {
    Paths::clearStoredMemory();
    Paths::clearUnusedMemory();
    if (FlxG::sound->music) FlxG::sound->music->stop();
    camEditor = initKelvoCamera();
    camEditor->bgColor = int(0xFF666666);
    camHUD = addHudCamera();
    fileDialog = make<FileDialogHandler>(bound(this, &CharacterEditorState::showOutput));

    addScene();
    addReadouts();
    makeUIMenu();
    addHelpScreen();
    outputTxt = make<OutputLine>();
    outputTxt->set_size(16);
    outputTxt->set_fieldWidth(530); // the gap between the animation list and the panels
    addToHud(*this, outputTxt);
    const std::string problem = openFirstCharacter();
    character->finishAnimation();

    enterEditor(bound(this, &CharacterEditorState::showOutput), work_);
    if (ClientPrefs::data->cacheOnGPU) Paths::clearUnusedMemory();
    MusicBeatState::create();
    if (!problem.empty()) showOutput("Error: " + problem, true);
}

namespace {
Ref<FlxText> makeText(double x, double y, double width, const std::string& text, TextAlign alignment) {
    const auto label = make<FlxText>(x, y, width, text, 16);
    label->set_alignment(alignment);
    label->setBorderStyle(FlxTextBorderStyle::OutlineFast, FlxColor::BLACK);
    return label;
}

// A cross in thin lines, 40 pixels wide.
Ref<FlxSprite> makeCross() {
    constexpr int size = 40, middle = size / 2;
    const auto cross = make<FlxSprite>();
    cross->makeGraphic(size, size, FlxColor::TRANSPARENT, true);
    const Ref<BitmapData> picture = cross->pixels();
    for (const int edge : {2, 1}) { // a black outline, then the white cross
        const int color = edge == 2 ? FlxColor::BLACK : FlxColor::WHITE, start = 2 - edge;
        picture->fillRect(make<FlxRect>(start, middle - edge, size - 2 * start, 2 * edge), color);
        picture->fillRect(make<FlxRect>(middle - edge, start, 2 * edge, size - 2 * start), color);
    }
    return cross;
}
}

void CharacterEditorState::addScene() {
    dadPosition.set(100, 100);
    bfPosition.set(770, 100);
    silhouettes = make<FlxSpriteGroup>();
    const auto addSilhouette = [this](const char* image, double x, double y, double left, double up) {
        const auto silhouette = make<FlxSprite>(x, y, Paths::image(image));
        silhouette->set_antialiasing(ClientPrefs::data->antialiasing);
        silhouette->set_active(false);
        silhouette->offset.set(left, up);
        silhouettes->add(silhouette);
    };
    addSilhouette("editors/silhouetteDad", dadPosition.x(), dadPosition.y(), -4, 1);
    addSilhouette("editors/silhouetteBF", bfPosition.x(), bfPosition.y() + 350, -6, 2);
    silhouettes->set_alpha(0.25);
    add(silhouettes);

    ghost = make<FlxSprite>();
    ghost->set_visible(false);
    ghost->set_alpha(ghostAlpha);
    add(ghost); // replaceCharacter() inserts the character right after the ghost
    cameraFollowPointer = makeCross();
    add(cameraFollowPointer);
}

void CharacterEditorState::addReadouts() {
    const auto addText = [&](double y, double width, const char* text) {
        const auto label = makeText(0, y, width, text, TextAlign::Center);
        label->screenCenter(FlxAxes::X);
        addToHud(*this, label);
        return label;
    };
    healthBar = make<Bar>(30, FlxG::height - 75);
    addToHud(*this, healthBar);
    healthIcon = make<HealthIcon>("face", false, false);
    healthIcon->set_y(FlxG::height - 150);
    addToHud(*this, healthIcon);
    animsTxt = makeText(10, 32, 400, "", TextAlign::Left);
    addToHud(*this, animsTxt);
    addToHud(*this,
             makeText(FlxG::width - 300, FlxG::height - 24, 300, "Press F1 for Help", TextAlign::Right));
    cameraZoomText = addText(50, 200, "Zoom: 1x");
    frameAdvanceText = addText(75, 350, "");
}

void CharacterEditorState::addHelpScreen() {
    std::tie(helpBg, helpTexts) = addHelp(*this, R"(CAMERA
E/Q - Camera Zoom In/Out
J/K/L/I - Move Camera
R - Reset Camera Zoom

CHARACTER
Ctrl + R - Reset Current Offset
Ctrl + C - Copy Current Offset
Ctrl + V - Paste Copied Offset on Current Animation
Ctrl + Z - Undo Last Paste or Reset
W/S - Previous/Next Animation
Space - Replay Animation
Arrow Keys/Mouse & Right Click - Move Offset
A/D - Frame Advance (Back/Forward)

OTHER
Ctrl + S - Save
F12 - Toggle Silhouettes
Hold Shift - Move Offsets 10x faster and Camera 4x faster
Hold Control - Move camera 4x slower)");
}

void CharacterEditorState::makeUIMenu() {
    UI_characterbox = addPanel(*this, FlxG::width - 375, 155, 350, 280, {"Animations", "Character"});
    UI_box = addPanel(*this, FlxG::width - 275, 25, 250, 120, {"Ghost", "Settings"});
    addGhostUI();
    addSettingsUI();
    addAnimationsUI();
    addCharacterUI();
    UI_box->set_selectedName("Settings");
    UI_characterbox->set_selectedName("Character");
}

void CharacterEditorState::UIEvent(const std::string& id, Ref<Object>) {
    if (id == KelvoUICheckBox::CLICK_EVENT) work_.markChanged();
}

void CharacterEditorState::showOutput(const std::string& message, bool isError) {
    showHelp(*helpBg, *helpTexts, false);
    outputTxt->show(message, isError);
    outputTxt->set_y(100); // below the texts for zoom and frames
}

void CharacterEditorState::updatePresence() {
    DiscordClient::changePresence("Character Editor", "Character: " + _char, healthIcon->getCharacter());
}

void CharacterEditorState::destroy() {
    fileDialog->destroy();
    MusicBeatState::destroy();
}
