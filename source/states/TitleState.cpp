#include "states/TitleState.h"

#include "backend/ClientPrefs.h"
#include "backend/CoolUtil.h"
#include "backend/Highscore.h"
#include "backend/Language.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "flixel/FlxG.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/util/FlxSave.h"
#include "states/FlashingState.h"

const Class& TitleState::classTable() {
    static const Class& table = define<TitleState, MusicBeatState>("states.TitleState")
                                    .constructor<>()
                                    .statics("initialized", &initialized);
    return table;
}

void TitleState::create() {
    Paths::clearStoredMemory();
    MusicBeatState::create();
    Paths::clearUnusedMemory();
    Mods::pushGlobalMods();
    Mods::loadTopMod();
    if (!initialized) {
        FlxG::save->bind("tamblo", CoolUtil::getSavePath());
        Highscore::load();
        ClientPrefs::loadPrefs();
        Language::reloadPhrases();
        if (FlxG::save->data && FlxG::save->data["fullscreen"].toBool()) FlxG::set_fullscreen(true);
        persistentUpdate = persistentDraw = true;
    }
    FlxG::mouse->set_visible(false);
    if (FlxG::save->data && FlxG::save->data["flashing"].isNull() && !FlashingState::leftState) {
        FlxTransitionableState::skipNextTransIn = FlxTransitionableState::skipNextTransOut = true;
        return switchState(make<FlashingState>());
    }
    initialized = true;
}
