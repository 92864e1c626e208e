// The "Object" tab, which edits the selected object.
#include "backend/StageData.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/KelvoUIRadioGroup.h"
#include "core/Unicode.h"
#include "flixel/text/FlxText.h"
#include "states/editors/StageEditorAnimationSubstate.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/content/OutputLine.h"
#include "states/editors/content/PageBuilder.h"
#include "std/EReg.h"

void StageEditorState::addObjectTab() {
    PageBuilder page(UI_box->getTab("Object")->menu);
    nameInputText = page.addField(10, 30, "Name (for Lua/HScript):", 120,
                                  [this](const std::string& name) { rename(name); });
    nameInputText->set_customFilterPattern(make<EReg>("[^a-zA-Z0-9_\\-]*", "g"));
    nameInputText->unfocus = [this] { showName(); };
    imgTxt = page.addText(10, 50, "Image: ");
    page.addButton(10, 65, "Change Image", [this] { loadImage(); });
    page.addButton(100, 65, "Animations", [this] { openAnimations(); });
    colorInputText =
        page.addField(10, 110, "Color:", 80, [this](const std::string& color) { edit("color", color); });
    colorInputText->set_text("FFFFFF");
    colorInputText->set_filterMode(3);

    const auto addFactor = [&](double x, double y, const char* label, const char* member, int axis) {
        return page.addStepper(x, y, label, {0.05, 1, 0, 10, 2}, [this, member, axis](double value) {
            const Ref<StageEditorMetaSprite> entry = getSelected();
            if (!entry) return;
            entry->setPart(member, axis, value);
            work_.markChanged();
        });
    };
    scaleStepperX = addFactor(10, 155, "Scale (X/Y):", "scale", 0);
    scaleStepperY = addFactor(80, 155, "", "scale", 1);
    scrollStepperX = addFactor(10, 195, "Scroll Factor (X/Y):", "scroll", 0);
    scrollStepperY = addFactor(80, 195, "", "scroll", 1);
    alphaStepper = page.addStepper(10, 235, "Opacity:", {0.1, 1, 0, 1, 2, 60, true},
                                   [this](double alpha) { edit("alpha", alpha); });
    angleStepper =
        page.addStepper(10, 275, "Angle:", {10, 0, 0, 360}, [this](double angle) { edit("angle", angle); });

    // These settings make no difference to a square, so a click on them is undone.
    const auto addFlag = [&](double x, double y, const char* label, int width, const char* member) {
        return page.addCheckBox(x, y, label, width, [this, member](bool isOn) {
            const Ref<StageEditorMetaSprite> entry = getSelected();
            entry && entry->type() == "square" ? updateSelectedUI() : edit(member, isOn);
        });
    };
    antialiasingCheckbox = addFlag(100, 235, "Anti-Aliasing", 80, "antialiasing");
    flipXCheckBox = addFlag(10, 300, "Flip X", 60, "flipX");
    flipYCheckBox = addFlag(100, 300, "Flip Y", 60, "flipY");

    page.addText(70, 327, "Visible in:");
    lowQualityCheckbox = page.addCheckBox(10, 345, "Low Quality", 70, [this](bool) { setQuality(); });
    highQualityCheckbox = page.addCheckBox(100, 345, "High Quality", 70, [this](bool) { setQuality(); });
}

void StageEditorState::edit(const char* member, const Value& value) {
    const Ref<StageEditorMetaSprite> entry = getSelected();
    if (!entry) return;
    entry->set(member, value);
    work_.markChanged();
}

void StageEditorState::setQuality() {
    const Ref<StageEditorMetaSprite> entry = getSelected();
    if (!entry) return;
    constexpr int both = StageData::LOAD_LOW_QUALITY | StageData::LOAD_HIGH_QUALITY;
    edit("filters", (entry->data.get("filters").toInt() & ~both) |
                        (lowQualityCheckbox->checked() ? StageData::LOAD_LOW_QUALITY : 0) |
                        (highQualityCheckbox->checked() ? StageData::LOAD_HIGH_QUALITY : 0));
}

void StageEditorState::openAnimations() {
    const Ref<StageEditorMetaSprite> entry = getSelected();
    if (!entry) return;
    if (entry->type() != "animatedSprite")
        return showOutput("Only Animated Sprites can hold Animation data.", true);
    const auto page = make<StageEditorAnimationSubstate>(entry, [this] { work_.markChanged(); });
    page->openCallback = [this, page = page.get()] {
        animationEditor = page;
        persistentDraw = false;
    };
    page->closeCallback = [this, entry] {
        std::exchange(animationEditor, nullptr)->restoreView();
        persistentDraw = true;
        entry->rebuild();
    };
    openSubState(page);
}

void StageEditorState::rename(const std::string& name) {
    const Ref<StageEditorMetaSprite> entry = getSelected();
    if (!entry) return;
    if (name.empty()) return showOutput("Sprite name cannot be empty!", true);
    if (StageData::reservedNames.contains(name))
        return showOutput("To avoid conflicts, this name cannot be used!", true);
    for (const Ref<StageEditorMetaSprite>& other : stageSprites)
        if (other != entry && other->data.get("name") == Value(name))
            return showOutput("Name \"" + name + "\" is already in use!", true);
    entry->data.set("name", name);
    work_.markChanged();
    updateSpriteListRadio(entry);
    outputTxt->time = 0; // hide an error about an earlier name
    outputTxt->set_alpha(0);
}

void StageEditorState::showName() {
    const Ref<StageEditorMetaSprite> entry = getSelected();
    if (!entry) return;
    const Value name = entry->data.get("name");
    nameInputText->set_text(name.isNull() ? "" : name.toText());
}

// Shows a value from the file, even if it lies outside the range that the buttons allow.
static void show(KelvoUINumericStepper& stepper, double value, double min, double max) {
    stepper.set_min(std::min(min, value));
    stepper.set_max(std::max(max, value));
    stepper.set_value(value);
}

// Shortens a long name from the left to fit on one line, because its end says the most.
static void showImageName(FlxText& line, std::string name) {
    constexpr double room = 185;
    line.set_text("Image: " + name);
    while (line.width() > room) {
        name.erase(0, codePointOffset(name, 1));
        line.set_text("Image: ..." + name);
    }
}

void StageEditorState::updateSelectedUI() {
    if (UI_box->selectedName() == "Object" && !getSelected()) UI_box->set_selectedName("Data");
    posTxt->set_visible(false);
    const Ref<StageEditorMetaSprite> entry = getSelected(false);
    if (!entry || !entry->sprite) return;
    showPlace(*entry);
    if (!entry->isEditable()) return;

    const Value &data = entry->data, color = data.get("color"), image = data.get("image"),
                smooth = data.get("antialiasing");
    const FlxSprite& sprite = *entry->sprite;
    showName();
    colorInputText->set_text(color.isNull() ? "FFFFFF" : color.toText());
    showImageName(*imgTxt, image.isNull() ? "" : image.toText());

    const bool isSquare = entry->type() == "square";
    const auto showScale = [isSquare](KelvoUINumericStepper& stepper, double scale) {
        stepper.set_decimals(isSquare ? 0 : 2);
        stepper.step = isSquare ? 50 : 0.05; // pixels for a square, else a factor
        show(stepper, scale, stepper.step, isSquare ? 10000 : 10);
    };
    showScale(*scaleStepperX, sprite.scale.x());
    showScale(*scaleStepperY, sprite.scale.y());
    show(*scrollStepperX, sprite.scrollFactor.x(), 0, 10);
    show(*scrollStepperY, sprite.scrollFactor.y(), 0, 10);
    show(*angleStepper, sprite.angle(), 0, 360);
    alphaStepper->set_value(sprite.alpha());
    antialiasingCheckbox->set_checked(!isSquare && (smooth.isNull() || smooth.toBool()));
    flipXCheckBox->set_checked(sprite.flipX());
    flipYCheckBox->set_checked(sprite.flipY());
    const int filters = data.get("filters").toInt();
    lowQualityCheckbox->set_checked(filters & StageData::LOAD_LOW_QUALITY);
    highQualityCheckbox->set_checked(filters & StageData::LOAD_HIGH_QUALITY);
}
