// The skin and its animations: two panels.
#include "backend/Paths.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "core/Numbers.h"
#include "core/Split.h"
#include "flixel/animation/FlxAnimationController.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"
#include "flixel/util/FlxColor.h"
#include "objects/NoteSplash.h"
#include "states/editors/NoteSplashEditorState.h"
#include "states/editors/content/Prompt.h"
#include "states/editors/content/indicesText.h"

void NoteSplashEditorState::addProperitiesTab() {
    const Ref<FlxSpriteGroup> page = properUI->getTab("Properties")->menu;
    const auto addLabel = [&](double x, double y, const std::string& text) {
        page->add(make<FlxText>(x, y, 0, text));
    };
    const auto addKey = [&](double x, double y, const std::string& label, const Function<void()>& onClick) {
        const auto button = make<KelvoUIButton>(x, y, label, onClick);
        page->add(button);
        return button;
    };
    const auto addFlag = [&](double x, const std::string& label, const std::string& member) {
        const auto box = make<KelvoUICheckBox>(x, 105, label);
        box->onClick = [this, member, flag = box.get()] {
            config.set(member, flag->checked());
            work_.note();
        };
        page->add(box);
        return box;
    };

    addLabel(20, 10, "Image:");
    imageInputText = make<KelvoUIInputText>(60, 10, 120);
    page->add(imageInputText);
    addKey(185, 6.8, "Reload Image", [this] { reloadImage(); });
    addLabel(20, 40, "Scale:");
    scaleNumericStepper = make<KelvoUINumericStepper>(20, 57.5, 0.1, 1, 0, 4, 2);
    scaleNumericStepper->onValueChange = [this] {
        const double scale = scaleNumericStepper->value();
        config.set("scale", scale);
        splash->scale.set(scale, scale);
        work_.note();
    };
    page->add(scaleNumericStepper);
    rgbCheckBox = addFlag(20, "Allow RGB?", "allowRGB");
    pixelCheckBox = addFlag(130, "Allow Pixel?", "allowPixel");
    addKey(20, 130, "Save", [this] { saveSplash(); });
    templateButton = addKey(20, 155, "Template", [this] {
        work_.askBeforeLoss([this] { setConfig(NoteSplash::createConfig()); });
    });
    addKey(180, 155, "Convert TXT", [this] { loadTxt(); });

    addLabel(130, 40, "Animations:");
    animDropDown = make<KelvoUIDropDownMenu>(130, 57, List<std::string>{""},
                                             [this](int, const std::string& name) { showAnimation(name); });
    page->add(animDropDown);
}

void NoteSplashEditorState::addAnimTab() {
    const Ref<FlxSpriteGroup> page = UI->getTab("Animation")->menu;
    const auto add = [&](const std::string& label, const auto& widget) {
        page->add(make<FlxText>(widget->x(), widget->y() - 17.5, 0, label));
        page->add(widget);
        return widget;
    };
    curAnimText = add("Animation Name:", make<KelvoUIInputText>(20, 37.5));
    curAnimText->name = "name_input";
    prefixInputText = add("Animation Prefix:", make<KelvoUIInputText>(20, 85));
    numericStepperData = add("Note Data:", make<KelvoUINumericStepper>(150, 37.5, 1, 0, 0, 999));
    indicesInputText = add("Indices (OPTIONAL):", make<KelvoUIInputText>(150, 85));
    minFpsStepper = add("Minimum FPS:", make<KelvoUINumericStepper>(20, 127.5, 1, 22, 1, 120));
    maxFpsStepper = add("Maximum FPS:", make<KelvoUINumericStepper>(150, 127.5, 1, 26, 1, 120));
    addButton = make<KelvoUIButton>(20, 185, "Add", [this] { addAnimation(); });
    page->add(addButton);
    page->add(make<KelvoUIButton>(185, 185, "Remove", [this] { removeAnimation(); }));
}

void NoteSplashEditorState::reloadImage() {
    work_.askBeforeLoss([this] { loadSkin(imageInputText->text()); });
}

namespace {
std::filesystem::file_time_type timeOf(const std::string& picture) {
    std::error_code missing;
    return std::filesystem::last_write_time(Paths::getPath(picture, "IMAGE"), missing);
}
}

// Leaves everything as it was if any of the skin's files can't be used.
void NoteSplashEditorState::loadSkin(const std::string& skin) {
    const std::string picture = "images/" + skin + ".png";
    const auto time = timeOf(picture);
    if (skin != imageSkin || time != pictureTime_) Paths::forgetImage(skin); // it may have been drawn anew
    const auto complain = [this](const std::string& about) {
        tell("ERROR! Couldn't " + about, FlxColor::RED, false);
    };
    if (!Paths::fileExists(picture, "IMAGE")) return complain("find " + skin + ".png");
    const Ref<FlxAtlasFrames> sheet = Paths::getSparrowAtlas(skin);
    if (!sheet) return complain("read " + skin + ".xml");
    const Record file = NoteSplash::readConfig(skin);

    if (skin != imageSkin) Paths::forgetImage(*imageSkin);
    imageSkin = skin;
    pictureTime_ = time;
    splash->set_frames(sheet);
    setConfig(file ? file : NoteSplash::createConfig());
    tell("Succesfully loaded " + skin + ".png", FlxColor::GREEN);
}

void NoteSplashEditorState::setConfig(const Record& config) {
    this->config = config;
    work_.forget();
    showAnimations();
    const std::vector<Value> names = animations().keys();
    curAnim.reset();
    if (!names.empty()) curAnim = names[0].toText();
    listAnimations();
    clearFields();
    minFpsStepper->set_value(22);
    maxFpsStepper->set_value(26);
    scaleNumericStepper->set_value(config["scale"].toFloat());
    rgbCheckBox->set_checked(config["allowRGB"].toBool());
    pixelCheckBox->set_checked(config["allowPixel"].toBool());
    parseRGB();
    changeShader->set_selectedLabel("Red");
    showColor();
}

void NoteSplashEditorState::showAnimations() {
    splash->set_frames(splash->frames()); // a new record alone would only add its animations
    splash->set_config(config);
    splash->kill();
}

Record NoteSplashEditorState::animation(const std::optional<std::string>& name) const {
    return name ? animations()[*name].to<Record>() : nullptr;
}

void NoteSplashEditorState::listAnimations() {
    List<std::string> names;
    for (const Value& name : animations().keys()) names.push(name.toText());
    if (names.empty()) names.push("");
    animDropDown->set_list(names);
    animDropDown->set_selectedLabel(curAnim);
}

void NoteSplashEditorState::clearFields() {
    for (const auto& field : {curAnimText, prefixInputText, indicesInputText}) field->set_text("");
    numericStepperData->set_value(0);
}

void NoteSplashEditorState::showAnimation(const std::string& name) {
    const Record entry = animation(name);
    if (!entry) return;
    curAnim = name;
    curAnimText->set_text(name);
    prefixInputText->set_text(entry["prefix"].isNull() ? "" : entry["prefix"].toText());
    numericStepperData->set_value(entry["noteData"].toInt());
    const NumberPair rates = NumberPair::from(entry["fps"], 24);
    minFpsStepper->set_value(rates.x);
    maxFpsStepper->set_value(rates.y);
    indicesInputText->set_text(indicesText(entry["indices"].to<List<int>>()));
    playStrumAnim(name, entry["noteData"].toInt());
}

void NoteSplashEditorState::addAnimation() {
    const std::string name = curAnimText->text();
    const bool isNew = !animations().has(name);
    const Value former = animations()[name];
    List<int> indices;
    if (const auto frames = split(indicesInputText->text(), ","); frames.size() > 1)
        for (const std::string& frame : frames)
            if (const auto index = parseInt(frame)) indices.push(*index);

    const int noteData = int(numericStepperData->value());
    const bool hasScale = config.has("scale");
    NoteSplash::addAnimationToConfig(config, config["scale"].toFloat(), name, prefixInputText->text(),
                                     {int(minFpsStepper->value()), int(maxFpsStepper->value())},
                                     NumberPair::from(former.get("offsets")).list(), indices, noteData);
    if (!hasScale) config.remove("scale");
    showAnimations();
    if (playStrumAnim(name, noteData)) {
        curAnim = name;
        work_.note();
    } else {
        isNew ? void(animations().remove(name)) : animations().set(name, former);
        showAnimations();
    }
    listAnimations();
}

void NoteSplashEditorState::removeAnimation() {
    if (!animation(curAnim)) return;
    animations().remove(*curAnim);
    curAnim.reset();
    work_.note();
    showAnimations();
    listAnimations();
    clearFields();
}
