#include "StageScreen.h"

#include "backend/BaseStage.h"
#include "backend/KelvoCamera.h"
#include "backend/StageData.h"
#include "flixel/FlxG.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "flixel/util/FlxColor.h"
#include "states/stages/StageWeek1.h"

const Class& StageScreen::classTable() {
    using Me = StageScreen;
    static const Class& table = define<Me, FlxState>("tests.StageScreen")
                                    .constructor<std::string, std::string, std::string>({"bf", "dad", "gf"})
                                    .field("stages", &Me::stages)
                                    .field("variables", &Me::variables)
                                    .field("camGame", &Me::camGame)
                                    .field("camFollow", &Me::camFollow)
                                    .field("boyfriendGroup", &Me::boyfriendGroup)
                                    .field("dadGroup", &Me::dadGroup)
                                    .field("gfGroup", &Me::gfGroup)
                                    .field("boyfriend", &Me::boyfriend)
                                    .field("dad", &Me::dad)
                                    .field("gf", &Me::gf)
                                    .field("health", &Me::health)
                                    .field("healthBar", &Me::healthBar)
                                    .field("iconP1", &Me::iconP1)
                                    .field("iconP2", &Me::iconP2);
    return table;
}

void StageScreen::init(const std::string& boyfriend, const std::string& dad, const std::string& gf) {
    names_[0] = boyfriend;
    names_[1] = dad;
    names_[2] = gf;
}

void StageScreen::create() {
    const Record stage = StageData::getStageFile("stage");
    camGame = make<KelvoCamera>();
    camGame->set_zoom(StageData::defaultZoom(stage));
    FlxG::cameras->reset(camGame);
    make<StageWeek1>();

    const auto group = [&](const char* name) {
        const NumberPair place = StageData::placeOf(stage, name);
        return make<FlxSpriteGroup>(place.x, place.y);
    };
    gfGroup = group("girlfriend");
    dadGroup = group("opponent");
    boyfriendGroup = group("boyfriend");
    gf = place(gfGroup, names_[2], false);
    gf->scrollFactor.set(0.95, 0.95);
    dad = place(dadGroup, names_[1], false);
    boyfriend = place(boyfriendGroup, names_[0], true);

    camFollow = make<FlxObject>(gf->x() + gf->width() / 2 + gf->cameraPosition[0],
                                gf->y() + gf->height() / 2 + gf->cameraPosition[1]);
    camGame->follow(camFollow, FlxCameraFollowStyle::LockOn, 0.04);
    camGame->snapToTarget();
    createHealthBar();
}

Ref<Character> StageScreen::place(const Ref<FlxSpriteGroup>& group, const std::string& name, bool isPlayer) {
    const auto character = make<Character>(0, 0, name, isPlayer);
    character->setPosition(character->positionArray[0], character->positionArray[1]);
    group->add(character);
    add(group);
    return character;
}

void StageScreen::createHealthBar() {
    const auto above = make<FlxCamera>();
    above->bgColor = 0;
    FlxG::cameras->add(above, false);

    healthBar = make<Bar>(
        0, FlxG::height * 0.89, "normalUI/healthBar", [this] { return health; }, 0, 2);
    healthBar->set_x((FlxG::width - healthBar->width()) / 2);
    healthBar->set_leftToRight(false);
    const auto color = [](const Ref<Character>& character) {
        const List<int> parts = character->healthColorArray;
        return FlxColor::fromRGB(parts[0], parts[1], parts[2]);
    };
    healthBar->setColors(color(dad), color(boyfriend));
    iconP1 = make<HealthIcon>(boyfriend->healthIcon, true);
    iconP2 = make<HealthIcon>(dad->healthIcon, false);
    iconP1->set_y(healthBar->y() - 75);
    iconP2->set_y(healthBar->y() - 75);
    for (const Ref<FlxSprite>& part :
         {Ref<FlxSprite>(healthBar), Ref<FlxSprite>(iconP1), Ref<FlxSprite>(iconP2)}) {
        part->set_camera(above);
        add(part);
    }
}

void StageScreen::update(double elapsed) {
    FlxState::update(elapsed);
    iconP1->set_x(healthBar->barCenter - 26);
    iconP2->set_x(healthBar->barCenter - 127);
    iconP1->animation->curAnim()->set_curFrame(healthBar->percent() < 20);
    iconP2->animation->curAnim()->set_curFrame(healthBar->percent() > 80);
}
