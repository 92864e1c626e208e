/*
 * Accepts the back action only in controller mode, because on a keyboard it may come from
 * BACKSPACE.
 */
#include "states/editors/content/wantsOut.h"

#include "backend/Controls.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"

bool wantsOut() {
    const Controls& controls = *Controls::instance;
    return FlxG::keys->justPressed(FlxKey::ESCAPE) || (controls.BACK() && controls.controllerMode);
}
