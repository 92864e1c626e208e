#include "states/WarningScreen.h"

#include "backend/ClientPrefs.h"
#include "backend/Paths.h"
#include "flixel/FlxG.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/effects/FlxFlicker.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/text/FlxText.h"
#include "flixel/tweens/FlxTween.h"
#include "openfl/media/Sound.h"
#include "states/TitleState.h"

namespace {
void skipFades() {
    FlxTransitionableState::skipNextTransIn = FlxTransitionableState::skipNextTransOut = true;
}
void enterTitle() { MusicBeatState::switchState(make<TitleState>()); }
}

void WarningScreen::show(const char* text) {
    const auto black = make<FlxSprite>();
    black->makeGraphic(1, 1, int(0xFF000000));
    black->scale.set(FlxG::width, FlxG::height);
    black->updateHitbox();
    add(black);
    warnText = make<FlxText>(0, 0, FlxG::width, text);
    warnText->setFormat(Paths::font("vcr.ttf"), 32, -1, TextAlign::Center);
    warnText->screenCenter(FlxAxes::Y);
    add(warnText);
}

void WarningScreen::accept(bool SaveVariables::*setting) {
    skipFades();
    ClientPrefs::data.get()->*setting = false;
    ClientPrefs::saveSettings();
    FlxG::sound->play(Paths::sound("confirmMenu"));
    FlxFlicker::flicker(warnText, 1, 0.1, false, true,
                        [](Ref<FlxFlicker>) { FlxTimer::wait(0.5, enterTitle); });
}

void WarningScreen::ignore() {
    skipFades();
    FlxG::sound->play(Paths::sound("cancelMenu"));
    FlxTween::tween(warnText, {{"alpha", 0}}, 1, {.onComplete = [](Ref<FlxTween>) { enterTitle(); }});
}
