// The "Character" tab: everything in the character's file except the animations.
#include "backend/ClientPrefs.h"
#include "backend/CoolUtil.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "objects/Bar.h"
#include "objects/Character.h"
#include "objects/HealthIcon.h"
#include "states/editors/CharacterEditorState.h"
#include "states/editors/content/PageBuilder.h"

void CharacterEditorState::addCharacterUI() {
    PageBuilder page(UI_characterbox->getTab("Character")->menu, [this] { work_.markChanged(); });
    imageInputText = page.addField(15, 30, "Image file name:", 200,
                                   [this](const std::string& image) { character->imageFile = image; });
    healthIconInputText = page.addField(15, 65, "Health icon name:", 75, [this](const std::string& icon) {
        character->healthIcon = icon;
        updateHealthBar();
    });
    vocalsInputText = page.addField(15, 100, "Vocals File Postfix:", 75,
                                    [this](const std::string& postfix) { character->vocalsFile = postfix; });
    page.addButton(225, 27, "Reload Image", [this] { reloadCharacterImage(); });
    page.addButton(225, 57, "Get Icon Color", [this] {
        const int color = CoolUtil::dominantColor(healthIcon);
        character->healthColorArray = {color >> 16 & 255, color >> 8 & 255, color & 255};
        work_.markChanged();
        updateHealthBar();
    });
    page.addButton(225, 225, "Save Character", [this] { saveCharacter(); });

    singDurationStepper = page.addStepper(15, 145, "Sing Animation length:", {0.1, 0, 0, 999, 1},
                                          [this](double steps) { character->singDuration = steps; });
    scaleStepper = page.addStepper(15, 185, "Scale:", {0.1, 0, 0.05, 10, 2}, [this](double scale) {
        const double x = character->offset.x(), y = character->offset.y();
        character->set_jsonScale(scale);
        character->offset.set(x, y);
        updatePointerPos(false);
    });
    constexpr PageBuilder::Numbers place{10, 0, -9000, 9000}, channel{20, 0, 0, 255};
    const auto addPlace = [&](double x, const char* label, int axis) {
        return page.addStepper(x, 145, label, place, [this, axis](double value) {
            character->positionArray.set(axis, value);
            updateCharacterPositions();
        });
    };
    positionXStepper = addPlace(205, "Character X/Y:", 0);
    positionYStepper = addPlace(275, "", 1);
    const auto addCameraPlace = [&](double x, const char* label, int axis) {
        return page.addStepper(x, 185, label, place, [this, axis](double value) {
            character->cameraPosition.set(axis, value);
            updatePointerPos();
        });
    };
    positionCameraXStepper = addCameraPlace(205, "Camera X/Y:", 0);
    positionCameraYStepper = addCameraPlace(275, "", 1);
    const auto addColor = [&](double x, const char* label, int part) {
        return page.addStepper(x, 225, label, channel, [this, part](double value) {
            character->healthColorArray.set(part, int(value + 0.5));
            updateHealthBar();
        });
    };
    healthColorStepperR = addColor(15, "Health Bar R/G/B:", 0);
    healthColorStepperG = addColor(80, "", 1);
    healthColorStepperB = addColor(145, "", 2);

    flipXCheckBox = page.addCheckBox(95, 145, "Flip X", 50, [this](bool isFlipped) {
        character->originalFlipX = isFlipped;
        character->set_flipX(isFlipped != character->isPlayer);
    });
    noAntialiasingCheckBox = page.addCheckBox(95, 185, "No Antialiasing", 80, [this](bool isSharp) {
        character->noAntialiasing = isSharp;
        character->set_antialiasing(ClientPrefs::data->antialiasing && !isSharp);
    });
}

void CharacterEditorState::reloadCharacterOptions() {
    check_player->set_checked(character->isPlayer);
    imageInputText->set_text(character->imageFile);
    healthIconInputText->set_text(character->healthIcon.value_or(""));
    vocalsInputText->set_text(character->vocalsFile);
    singDurationStepper->set_value(character->singDuration);
    scaleStepper->set_value(character->jsonScale);
    flipXCheckBox->set_checked(character->originalFlipX);
    noAntialiasingCheckBox->set_checked(character->noAntialiasing);
    positionXStepper->set_value(character->positionArray[0]);
    positionYStepper->set_value(character->positionArray[1]);
    positionCameraXStepper->set_value(character->cameraPosition[0]);
    positionCameraYStepper->set_value(character->cameraPosition[1]);
    updateHealthBar();
}

void CharacterEditorState::updateHealthBar() {
    const List<int>& colors = character->healthColorArray;
    healthColorStepperR->set_value(colors[0]);
    healthColorStepperG->set_value(colors[1]);
    healthColorStepperB->set_value(colors[2]);
    int color = 0xFF;
    for (int channel = 0; channel < 3; ++channel) color = color << 8 | std::clamp(colors[channel], 0, 255);
    healthBar->setColors(color, color);
    const std::string icon = healthIcon->getCharacter();
    healthIcon->changeIcon(character->healthIcon, false);
    if (healthIcon->getCharacter() != icon) HealthIcon::forgetPicture(icon);
    updatePresence();
}
