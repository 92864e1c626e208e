// The "Data" tab: the stage's settings for the camera, the characters and the asset folder.
#include "backend/CoolUtil.h"
#include "backend/KelvoCamera.h"
#include "backend/Mods.h"
#include "backend/StageData.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "core/Files.h"
#include "core/Unicode.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "objects/Character.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/content/PageBuilder.h"

// Returns the folders from which a stage can load pictures in addition to "shared". The first item is "": no
// such folder.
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
    work_.markChanged();
}

void StageEditorState::addDataTab() {
    PageBuilder page(UI_box->getTab("Data")->menu);
    page.addButton(110, 350, "Save", [this] { saveData(); });
    uiInputText =
        page.addField(10, 70, "UI Style:", 100, [this](const std::string& style) { set("stageUI", style); });
    hideGirlfriendCheckbox = page.addCheckBox(10, 100, "Hide Girlfriend?", 100, [this](bool isHidden) {
        set("hide_girlfriend", isHidden);
        gf->set_visible(!isHidden);
        _updateCamera();
    });

    page.addText(10, 132, "Camera Offsets:");
    const auto addOffsets = [&](double y, const char* label, const Role& role) {
        const auto change = [this, &role](double) {
            set(role.camera, List<double>{(this->*role.cameraX)->value(), (this->*role.cameraY)->value()});
            _updateCamera();
        };
        this->*role.cameraX = page.addStepper(10, y, label, {50, 0, -10000, 10000}, change);
        this->*role.cameraY = page.addStepper(90, y, "", {50, 0, -10000, 10000}, change);
    };
    addOffsets(170, "Opponent:", *roleOf("dad"));
    addOffsets(210, "Girlfriend:", *roleOf("gf"));
    addOffsets(250, "Boyfriend:", *roleOf("boyfriend"));

    page.addText(10, 282, "Camera Data:");
    zoomStepper =
        page.addStepper(10, 320, "Zoom:", {0.05, 1, minZoom, double(maxZoom), 2}, [this](double zoom) {
            set("defaultZoom", zoom);
            camGame->set_zoom(zoom);
        });
    cameraSpeedStepper = page.addStepper(90, 320, "Speed:", {0.1, 1, 0, 10, 2}, [this](double speed) {
        set("camera_speed", speed);
        showCameraSpeed();
    });
    directoryDropDown =
        page.addMenu(10, 20, "Compiled Assets:", assetFolders(),
                     [this](int, const std::string& directory) { chooseDirectory(directory); });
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

// The new folder may contain other pictures, so the editor restarts with the same stage.
void StageEditorState::chooseDirectory(const std::string& directory) {
    stageJson.set("directory", directory);
    saveObjectsToJson();
    const auto next = make<StageEditorState>(lastLoadedStage, stageJson);
    next->file_ = file_;
    next->work_.markChanged();
    FlxTransitionableState::skipFades();
    switchState(next);
}
