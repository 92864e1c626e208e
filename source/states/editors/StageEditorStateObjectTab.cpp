// The "Object" tab, which edits the selected object.
#include "backend/StageData.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/KelvoUIRadioGroup.h"
#include "flixel/text/FlxText.h"
#include "states/editors/StageEditorAnimationSubstate.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/content/OutputLine.h"
#include "std/EReg.h"

void StageEditorState::addObjectTab() {
    const Ref<FlxSpriteGroup> page = UI_box->getTab("Object")->menu;
    const auto addText = [&](double x, double y, int width, const char* text) {
        const auto label = make<FlxText>(x, y, width, text);
        page->add(label);
        return label;
    };
    const auto addStepper = [&](double x, double y, double step, double value, double min, double max,
                                int decimals, bool isPercent, const Function<void(double)>& change) {
        const auto stepper =
            make<KelvoUINumericStepper>(x, y, step, value, min, max, decimals, 60, isPercent);
        stepper->onValueChange = [stepper = stepper.get(), change] { change(stepper->value()); };
        page->add(stepper);
        return stepper;
    };
    const auto addFactor = [&](double x, double y, const char* member, int axis) {
        return addStepper(x, y, 0.05, 1, 0, 10, 2, false, [this, member, axis](double value) {
            const Ref<StageEditorMetaSprite> entry = getSelected();
            if (!entry) return;
            entry->setPart(member, axis, value);
            work_.note();
        });
    };
    const auto addCheckBox = [&](double x, double y, const char* label, int width,
                                 const Function<void()>& change) {
        const auto box = make<KelvoUICheckBox>(x, y, label, width, change);
        page->add(box);
        return box;
    };
    // A square has neither edges to smooth nor sides to swap.
    const auto addFlag = [&](double x, double y, const char* label, int width, const char* member) {
        const auto box = addCheckBox(x, y, label, width, nullptr);
        box->onClick = [this, box = box.get(), member] {
            const Ref<StageEditorMetaSprite> entry = getSelected();
            if (entry && entry->type() == "square")
                box->set_checked(false);
            else
                edit(member, box->checked());
        };
        return box;
    };

    addText(10, 12, 150, "Name (for Lua/HScript):");
    nameInputText = make<KelvoUIInputText>(10, 30, 120);
    nameInputText->set_customFilterPattern(make<EReg>("[^a-zA-Z0-9_\\-]*", "g"));
    nameInputText->onChange = [this](std::string, std::string name) { rename(name); };
    nameInputText->unfocus = [this] { showName(); };
    page->add(nameInputText);
    imgTxt = addText(10, 50, 200, "Image: ");
    page->add(make<KelvoUIButton>(10, 65, "Change Image", [this] { loadImage(); }));

    page->add(make<KelvoUIButton>(100, 65, "Animations", [this] { openAnimations(); }));

    addText(10, 92, 80, "Color:");
    colorInputText = make<KelvoUIInputText>(10, 110, 80, "FFFFFF");
    colorInputText->set_filterMode(3);
    colorInputText->onChange = [this](std::string, std::string color) { edit("color", color); };
    page->add(colorInputText);

    addText(10, 137, 100, "Scale (X/Y):");
    scaleStepperX = addFactor(10, 155, "scale", 0);
    scaleStepperY = addFactor(80, 155, "scale", 1);
    addText(10, 177, 150, "Scroll Factor (X/Y):");
    scrollStepperX = addFactor(10, 195, "scroll", 0);
    scrollStepperY = addFactor(80, 195, "scroll", 1);

    addText(10, 217, 80, "Opacity:");
    alphaStepper = addStepper(10, 235, 0.1, 1, 0, 1, 2, true, [this](double alpha) { edit("alpha", alpha); });
    antialiasingCheckbox = addFlag(100, 235, "Anti-Aliasing", 80, "antialiasing");
    addText(10, 257, 80, "Angle:");
    angleStepper =
        addStepper(10, 275, 10, 0, 0, 360, 0, false, [this](double angle) { edit("angle", angle); });
    flipXCheckBox = addFlag(10, 300, "Flip X", 60, "flipX");
    flipYCheckBox = addFlag(100, 300, "Flip Y", 60, "flipY");

    addText(70, 327, 100, "Visible in:");
    lowQualityCheckbox = addCheckBox(10, 345, "Low Quality", 70, [this] { setQuality(); });
    highQualityCheckbox = addCheckBox(100, 345, "High Quality", 70, [this] { setQuality(); });
}

void StageEditorState::edit(const char* member, const Value& value) {
    const Ref<StageEditorMetaSprite> entry = getSelected();
    if (!entry) return;
    entry->set(member, value);
    work_.note();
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
    const auto page = make<StageEditorAnimationSubstate>(entry, [this] { work_.note(); });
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
    work_.note();
    updateSpriteListRadio(entry);
    outputTxt->time = 0; // an error has lost its reason
    outputTxt->set_alpha(0);
}

void StageEditorState::showName() {
    const Ref<StageEditorMetaSprite> entry = getSelected();
    if (!entry) return;
    const Value name = entry->data.get("name");
    nameInputText->set_text(name.isNull() ? "" : name.toText());
}

void StageEditorState::checkUIOnObject() {
    if (UI_box->selectedName() == "Object" && !getSelected()) UI_box->set_selectedName("Data");
}

// What a file says may lie beyond what the buttons reach.
static void show(KelvoUINumericStepper& stepper, double value, double min, double max) {
    stepper.set_min(std::min(min, value));
    stepper.set_max(std::max(max, value));
    stepper.set_value(value);
}

void StageEditorState::updateSelectedUI() {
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
    imgTxt->set_text("Image: " + (image.isNull() ? "" : image.toText()));

    const bool isSquare = entry->type() == "square";
    const auto showScale = [isSquare](KelvoUINumericStepper& stepper, double scale) {
        stepper.set_decimals(isSquare ? 0 : 2);
        stepper.step = isSquare ? 50 : 0.05; // pixels, or a factor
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
