#include "states/WarningScreen.h"

#include "backend/ClientPrefs.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/Label.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/effects/FlxFlicker.h"
#include "flixel/tweens/FlxTween.h"
#include "states/TitleState.h"

namespace {
void enterTitle() { MusicBeatState::switchState(make<TitleState>()); }
}

void WarningScreen::show(const char* text) {
    add(makeVeil());
    warnText = makeLabel(0, 0, FlxG::width, text, 32, TextAlign::Center);
    warnText->screenCenter(FlxAxes::Y);
    add(warnText);
}

void WarningScreen::accept(bool SaveVariables::*setting) {
    FlxTransitionableState::skipFades();
    ClientPrefs::data.get()->*setting = false;
    ClientPrefs::saveSettings();
    playSound("confirmMenu");
    FlxFlicker::flicker(warnText, 1, 0.1, false, true,
                        [](Ref<FlxFlicker>) { FlxTimer::wait(0.5, enterTitle); });
}

void WarningScreen::ignore() {
    FlxTransitionableState::skipFades();
    playSound("cancelMenu");
    FlxTween::tween(warnText, {{"alpha", 0}}, 1, {.onComplete = [](Ref<FlxTween>) { enterTitle(); }});
}
