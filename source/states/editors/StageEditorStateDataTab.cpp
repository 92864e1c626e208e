// The "Data" tab: what the stage says of the camera, the characters and the asset folder.
#include "backend/CoolUtil.h"
#include "backend/KelvoCamera.h"
#include "backend/Mods.h"
#include "backend/StageData.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "core/Files.h"
#include "core/Unicode.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/text/FlxText.h"
#include "objects/Character.h"
#include "states/editors/StageEditorState.h"

// The folders beside "shared" that a stage can bring its pictures from.
static List<std::string> assetFolders() {
    List<std::string> folders{""};
    for (const std::string& name : CoolUtil::namesIn("assets"))
        if (name != "shared" && !Mods::ignoreModFolders.contains(lowerCase(name)) &&
            Files::isFolder("assets/" + name))
            folders.push(name);
    return folders;
}

void StageEditorState::set(const char* member, const Value& value) {
    stageJson.set(member, value);
    work_.note();
}

void StageEditorState::addDataTab() {
    const Ref<FlxSpriteGroup> page = UI_box->getTab("Data")->menu;
    const auto addText = [&](double x, double y, const char* text, int width = 100) {
        page->add(make<FlxText>(x, y, width, text));
    };
    addText(10, 2, "Compiled Assets:", 150);
    addText(10, 52, "UI Style:");
    addText(10, 132, "Camera Offsets:");
    addText(10, 152, "Opponent:");
    addText(10, 192, "Girlfriend:");
    addText(10, 232, "Boyfriend:");
    addText(10, 282, "Camera Data:");
    addText(10, 302, "Zoom:");
    addText(90, 302, "Speed:");
    page->add(
        make<KelvoUIButton>(UI_box->width() - 90, UI_box->height() - 50, "Save", [this] { saveData(); }));

    hideGirlfriendCheckbox = make<KelvoUICheckBox>(10, 100, "Hide Girlfriend?", 100, [this] {
        set("hide_girlfriend", hideGirlfriendCheckbox->checked());
        gf->set_visible(!hideGirlfriendCheckbox->checked());
        _updateCamera();
    });
    page->add(hideGirlfriendCheckbox);

    for (const Role& role : roles) {
        const double y = role.character == &StageEditorState::dad  ? 170
                         : role.character == &StageEditorState::gf ? 210
                                                                   : 250;
        const Function<void()> change = [this, &role] {
            set(role.camera, List<double>{(this->*role.cameraX)->value(), (this->*role.cameraY)->value()});
            _updateCamera();
        };
        for (double x = 10; const auto stepper : {role.cameraX, role.cameraY}) {
            this->*stepper = make<KelvoUINumericStepper>(x, y, 50, 0, -10000, 10000);
            (this->*stepper)->onValueChange = change;
            page->add(this->*stepper);
            x += 80;
        }
    }

    zoomStepper = make<KelvoUINumericStepper>(10, 320, 0.05, 1, minZoom, maxZoom, 2);
    zoomStepper->onValueChange = [this] {
        set("defaultZoom", zoomStepper->value());
        camGame->set_zoom(zoomStepper->value());
    };
    page->add(zoomStepper);
    cameraSpeedStepper = make<KelvoUINumericStepper>(90, 320, 0.1, 1, 0, 10, 2);
    cameraSpeedStepper->onValueChange = [this] {
        set("camera_speed", cameraSpeedStepper->value());
        showCameraSpeed();
    };
    page->add(cameraSpeedStepper);

    uiInputText = make<KelvoUIInputText>(10, 70, 100);
    uiInputText->onChange = [this](std::string, std::string style) { set("stageUI", style); };
    page->add(uiInputText);
    // Last, since its list covers the others.
    directoryDropDown = make<KelvoUIDropDownMenu>(
        10, 20, assetFolders(), [this](int, std::string directory) { chooseDirectory(directory); });
    page->add(directoryDropDown);
    updateStageDataUI();
}

void StageEditorState::updateStageDataUI() {
    const Value style = stageJson["stageUI"], speed = stageJson["camera_speed"];
    directoryDropDown->set_selectedLabel(stageJson["directory"].to<std::optional<std::string>>());
    uiInputText->set_text(style.isNull() ? "" : style.toText());
    hideGirlfriendCheckbox->set_checked(stageJson["hide_girlfriend"].toBool());
    gf->set_visible(!hideGirlfriendCheckbox->checked());
    zoomStepper->set_value(StageData::defaultZoom(stageJson));
    cameraSpeedStepper->set_value(speed.isNull() ? 1 : speed.toFloat());
    showCameraSpeed();
    for (const Role& role : roles) {
        const NumberPair offset = NumberPair::from(stageJson[role.camera]);
        (this->*role.cameraX)->set_value(offset.x);
        (this->*role.cameraY)->set_value(offset.y);
    }
}

void StageEditorState::showCameraSpeed() { camGame->set_followLerp(cameraSpeedStepper->value() * 0.04); }

// Pictures may now be others: the editor is built anew, on the same stage.
void StageEditorState::chooseDirectory(const std::string& directory) {
    stageJson.set("directory", directory);
    saveObjectsToJson();
    const auto next = make<StageEditorState>(lastLoadedStage, stageJson);
    next->file_ = file_;
    next->isTemplate_ = isTemplate_;
    next->work_.note();
    FlxTransitionableState::skipNextTransIn = FlxTransitionableState::skipNextTransOut = true;
    switchState(next);
}
