// The "Character" tab: what his file says of him as a whole.
#include "backend/ClientPrefs.h"
#include "backend/CoolUtil.h"
#include "backend/Paths.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "flixel/text/FlxText.h"
#include "objects/Bar.h"
#include "objects/Character.h"
#include "objects/HealthIcon.h"
#include "states/editors/CharacterEditorState.h"

void CharacterEditorState::addCharacterUI() {
    const Ref<FlxSpriteGroup> page = UI_characterbox->getTab("Character")->menu;
    const auto addText = [&](double x, double y, const char* text, int width = 100) {
        page->add(make<FlxText>(x, y, width, text));
    };
    const auto addField = [&](double y, int width, const Function<void(std::string)>& change) {
        const auto field = make<KelvoUIInputText>(15, y, width);
        field->onChange = [this, change](std::string, std::string text) {
            change(text);
            work_.note();
        };
        page->add(field);
        return field;
    };
    struct Range {
        double step, min, max;
        int decimals = 0;
    };
    const auto addStepper = [&](double x, double y, Range range, const Function<void(double)>& change) {
        const auto stepper =
            make<KelvoUINumericStepper>(x, y, range.step, 0, range.min, range.max, range.decimals);
        stepper->onValueChange = [this, change, stepper = stepper.get()] {
            change(stepper->value());
            work_.note();
        };
        page->add(stepper);
        return stepper;
    };
    const auto addButton = [&](double y, const char* label, const Function<void()>& act) {
        page->add(make<KelvoUIButton>(225, y, label, act));
    };

    addText(15, 12, "Image file name:");
    addText(15, 47, "Health icon name:");
    addText(15, 82, "Vocals File Postfix:");
    addText(15, 127, "Sing Animation length:", 120);
    addText(15, 167, "Scale:");
    addText(205, 127, "Character X/Y:");
    addText(205, 167, "Camera X/Y:");
    addText(15, 207, "Health Bar R/G/B:");

    imageInputText = addField(30, 200, [this](std::string text) { character->imageFile = text; });
    healthIconInputText = addField(65, 75, [this](std::string text) {
        character->healthIcon = text;
        updateHealthBar();
    });
    vocalsInputText = addField(100, 75, [this](std::string text) { character->vocalsFile = text; });
    addButton(27, "Reload Image", [this] { reloadCharacterImage(); });
    addButton(57, "Get Icon Color", [this] {
        const int color = CoolUtil::dominantColor(healthIcon);
        character->healthColorArray = {color >> 16 & 255, color >> 8 & 255, color & 255};
        work_.note();
        updateHealthBar();
    });
    addButton(225, "Save Character", [this] { saveCharacter(); });

    singDurationStepper =
        addStepper(15, 145, {0.1, 0, 999, 1}, [this](double steps) { character->singDuration = steps; });
    scaleStepper = addStepper(15, 185, {0.1, 0.05, 10, 2}, [this](double scale) {
        const double x = character->offset.x(), y = character->offset.y();
        character->set_jsonScale(scale);
        character->offset.set(x, y);
        updatePointerPos(false);
    });
    constexpr Range place{10, -9000, 9000}, part{20, 0, 255};
    const auto addPlace = [&](double x, int axis) {
        return addStepper(x, 145, place, [this, axis](double value) {
            character->positionArray.set(axis, value);
            updateCharacterPositions();
        });
    };
    positionXStepper = addPlace(205, 0);
    positionYStepper = addPlace(275, 1);
    const auto addCameraPlace = [&](double x, int axis) {
        return addStepper(x, 185, place, [this, axis](double value) {
            character->cameraPosition.set(axis, value);
            updatePointerPos();
        });
    };
    positionCameraXStepper = addCameraPlace(205, 0);
    positionCameraYStepper = addCameraPlace(275, 1);
    const auto addColor = [&](double x, int channel) {
        return addStepper(x, 225, part, [this, channel](double value) {
            character->healthColorArray.set(channel, int(value + 0.5));
            updateHealthBar();
        });
    };
    healthColorStepperR = addColor(15, 0);
    healthColorStepperG = addColor(80, 1);
    healthColorStepperB = addColor(145, 2);

    flipXCheckBox = make<KelvoUICheckBox>(95, 145, "Flip X", 50, [this] {
        character->originalFlipX = flipXCheckBox->checked();
        character->set_flipX(character->originalFlipX != character->isPlayer);
    });
    page->add(flipXCheckBox);
    noAntialiasingCheckBox = make<KelvoUICheckBox>(95, 185, "No Antialiasing", 80, [this] {
        character->noAntialiasing = noAntialiasingCheckBox->checked();
        character->set_antialiasing(ClientPrefs::data->antialiasing && !character->noAntialiasing);
    });
    page->add(noAntialiasingCheckBox);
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
    if (healthIcon->getCharacter() != icon)
        for (const char* start : {"icons/", "icons/icon-"}) Paths::forgetImage(start + icon);
    updatePresence();
}
