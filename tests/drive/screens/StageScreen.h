// The built-in stage with its three characters, a health bar and icons, as in a song.
#pragma once

#include "flixel/FlxState.h"
#include "objects/Bar.h"
#include "objects/Character.h"
#include "objects/HealthIcon.h"

class BaseStage;
class KelvoCamera;

class StageScreen final : public FlxState {
public:
    static const Class& classTable();
    void init(const std::string& boyfriend = "bf", const std::string& dad = "dad",
              const std::string& gf = "gf");
    void create() override;
    void update(double elapsed) override;

    List<Ref<BaseStage>> stages;
    Map variables;
    Ref<KelvoCamera> camGame;
    Ref<FlxObject> camFollow;
    Ref<FlxSpriteGroup> boyfriendGroup, dadGroup, gfGroup;
    Ref<Character> boyfriend, dad, gf;
    double health = 1;
    Ref<Bar> healthBar;
    Ref<HealthIcon> iconP1, iconP2;

private:
    Ref<Character> place(const Ref<FlxSpriteGroup>& group, const std::string& name, bool isPlayer);
    void createHealthBar();
    std::string names_[3];
};
