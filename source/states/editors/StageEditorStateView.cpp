// The camera, the characters, and the keys and mouse that move them and the objects.
#include "backend/KelvoCamera.h"
#include "backend/Paths.h"
#include "backend/StageData.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUIRadioGroup.h"
#include "core/Log.h"
#include "core/Numbers.h"
#include "core/Split.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "objects/Character.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/content/addHelp.h"
#include "states/editors/content/enterEditor.h"
#include "states/editors/content/moveFreely.h"
#include "states/editors/content/wantsOut.h"
#include "states/editors/content/wantsToSave.h"

#include <algorithm>

const StageEditorState::Role StageEditorState::roles[3] = {
    {"gf", "girlfriend", "camera_girlfriend", "gf", &StageEditorState::gf, &StageEditorState::gfDropdown,
     &StageEditorState::camGfStepperX, &StageEditorState::camGfStepperY},
    {"dad", "opponent", "camera_opponent", "dad", &StageEditorState::dad, &StageEditorState::oppDropdown,
     &StageEditorState::camDadStepperX, &StageEditorState::camDadStepperY},
    {"boyfriend", "boyfriend", "camera_boyfriend", "bf", &StageEditorState::boyfriend,
     &StageEditorState::plDropdown, &StageEditorState::camBfStepperX, &StageEditorState::camBfStepperY}};

const StageEditorState::Role* StageEditorState::roleOf(const std::string& type) {
    for (const Role& role : roles)
        if (type == role.type || type == std::string(role.type) + "Group") return &role;
    return nullptr;
}

void StageEditorState::update(double elapsed) {
    const Ref<FlxMouse> mouse = FlxG::mouse;
    if (createPopup->visible() && !helpBg->visible() &&
        (mouse->justPressed(FlxMouse::Right) ||
         (mouse->justPressed() && !mouse->overlaps(createPopup, camHUD))))
        showPopup(false);
    for (const Ref<StageEditorMetaSprite>& entry : stageSprites) entry->update(curFilters, elapsed);
    MusicBeatState::update(elapsed);
    if (wantsToSave())
        saveData();
    else if (!KelvoUIInputText::focusOn())
        takeKeys(elapsed);
}

void StageEditorState::takeKeys(double elapsed) {
    const FlxKeyboard& keys = *FlxG::keys;
    if (takeHelpKeys(*helpBg, *helpTexts)) return;
    if (wantsOut()) return createPopup->visible() ? showPopup(false) : work_.askBeforeExit(leaveEditor);
    if (keys.justPressed(FlxKey::W))
        selectNext(-1);
    else if (keys.justPressed(FlxKey::S))
        selectNext(1);
    if (keys.justPressed(FlxKey::F2))
        for (const Ref<KelvoUIBox>& box : {UI_box, UI_stagebox, spriteList_box}) {
            box->set_visible(!box->visible());
            box->set_active(box->visible());
        }
    if (keys.justPressed(FlxKey::F12)) showSelectionQuad = !showSelectionQuad;

    if (moveFreely(*camGame, {StageData::defaultZoom(stageJson), minZoom, double(maxZoom)}, elapsed)) {
        camGame->target = nullptr;
        focusRadioGroup->set_checked(-1);
    }
    moveSelected(objectMove());
}

void StageEditorState::selectNext(int way) {
    const int count = int(stageSprites.size());
    if (count == 0) return;
    const int row = ((spriteListRadioGroup->checked() + way) % count + count) % count;
    spriteListRadioGroup->set_checked(row);
    trace(std::to_string(row));
    updateSelectedUI();
}

// Returns how far the arrow keys and the mouse move the selected object in this frame.
NumberPair StageEditorState::objectMove() {
    const FlxKeyboard& keys = *FlxG::keys;
    const double fine = keys.pressed(FlxKey::CONTROL) ? 0.2 : 1;
    const double step = 5 * fine * (keys.pressed(FlxKey::SHIFT) ? 4 : 1);
    NumberPair way{step * (keys.justPressed(FlxKey::RIGHT) - keys.justPressed(FlxKey::LEFT)),
                   step * (keys.justPressed(FlxKey::DOWN) - keys.justPressed(FlxKey::UP))};
    const auto drag = [fine](double& way, double& rest, double pixels) {
        rest += pixels * fine;
        // Five steps of 0.2 may add up to slightly less than 1, so add a tiny bit before rounding down.
        const double whole = std::trunc(rest + std::copysign(1e-9, rest));
        rest -= whole;
        way += whole;
    };
    const NumberPair dragged = drag_.delta();
    if (FlxG::mouse->justPressed(FlxMouse::Right)) dragRest_ = {};
    drag(way.x, dragRest_.x, dragged.x);
    drag(way.y, dragRest_.y, dragged.y);
    return way;
}

void StageEditorState::moveSelected(NumberPair way) {
    const Ref<StageEditorMetaSprite> entry = getSelected(false);
    if (!entry || !entry->sprite || (way.x == 0 && way.y == 0)) return;
    NumberPair place = placeOf(*entry);
    if (way.x != 0) place.x = std::floor(place.x + way.x + 0.5);
    if (way.y != 0) place.y = std::floor(place.y + way.y + 0.5);
    if (const Role* role = roleOf(entry->type())) {
        stageJson.set(role->place, place.list());
        reposition(*role);
        _updateCamera();
    } else {
        entry->moveTo(place.x, place.y);
    }
    work_.markChanged();
    showPlace(*entry);
}

// Returns the entry's position in the stage's file. For a character, it doesn't include the offset from the
// character's own file.
NumberPair StageEditorState::placeOf(const StageEditorMetaSprite& entry) const {
    if (const Role* role = roleOf(entry.type())) return StageData::placeOf(stageJson, role->place);
    return {entry.sprite->x(), entry.sprite->y()};
}

void StageEditorState::showPlace(const StageEditorMetaSprite& entry) {
    const NumberPair place = placeOf(entry);
    posTxt->set_text("X: " + numberText(place.x) + "\nY: " + numberText(place.y));
    posTxt->set_visible(true);
}

std::string StageEditorState::characterOf(const Role& role) const {
    const Value name = stageJson["_editorMeta"].get(role.type);
    return name.isText() ? name.asText() : role.defaultCharacter;
}

void StageEditorState::reposition(const Role& role) {
    const Ref<Character> character = this->*role.character;
    const NumberPair place = StageData::placeOf(stageJson, role.place);
    character->setPosition(place.x + character->positionArray[0], place.y + character->positionArray[1]);
}

void StageEditorState::changeCharacter(const Role& role, const std::string& name) {
    const Ref<Character> character = this->*role.character;
    if (character->curCharacter != name) {
        const std::string pictures = character->imageFile;
        character->changeCharacter(name);
        const auto shows = [&](const Role& each) { return (this->*each.character)->imageFile == pictures; };
        if (std::ranges::none_of(roles, shows))
            for (const std::string& picture : split(pictures, ",")) Paths::forgetImage(picture);
    }
    reposition(role);
}

void StageEditorState::reloadCharacters() {
    for (const Role& role : roles) {
        if (!stageJson["_editorMeta"].isNull()) changeCharacter(role, characterOf(role));
        reposition(role);
        (this->*role.menu)->set_selectedLabel((this->*role.character)->curCharacter);
    }
    focusRadioGroup->set_checked(-1);
    camGame->target = nullptr;
    centerOnBoyfriend();
}

void StageEditorState::centerOnBoyfriend() {
    const Ref<FlxPoint> point = focusOnTarget("boyfriend");
    camGame->scroll.set(point->x() - FlxG::width / 2., point->y() - FlxG::height / 2.);
    camGame->set_zoom(StageData::defaultZoom(stageJson));
}

Ref<FlxPoint> StageEditorState::focusOnTarget(const std::string& target) const {
    const Ref<FlxPoint> point = make<FlxPoint>();
    const Role* role = roleOf(target);
    if (!role) return point;
    const Ref<Character> character = this->*role->character;
    const List<double>& own = character->cameraPosition;
    const Ref<FlxPoint> middle = character->getMidpoint();
    if (character == boyfriend) // he faces left, so his offset is mirrored
        point->set(middle->x() - own[0] - 100, middle->y() + own[1] - 100);
    else if (character == dad)
        point->set(middle->x() + own[0] + 150, middle->y() + own[1] - 100);
    else if (gf->visible())
        point->set(middle->x() + own[0], middle->y() + own[1]);
    const NumberPair offset = NumberPair::from(stageJson[role->camera]);
    point->add(offset.x, offset.y);
    return point;
}

void StageEditorState::followCharacter() {
    _updateCamera();
    camGame->target = camFollow;
}

void StageEditorState::_updateCamera() {
    const int chosen = focusRadioGroup->checked();
    if (chosen < 0) return;
    const Ref<FlxPoint> point = focusOnTarget(focusRadioGroup->labels()[chosen]);
    camFollow->setPosition(point->x(), point->y());
}
