/*
 * Detects Control + S from the keys of the current frame and ends the typing before it reports the
 * shortcut, so the caller can save right away.
 */
#include "states/editors/content/wantsToSave.h"

#include "backend/ui/WidgetFocus.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"

bool holdsControl() {
    return FlxG::keys->pressed(FlxKey::CONTROL) || FlxG::keys->justReleased(FlxKey::CONTROL);
}

bool wantsToSave() {
    if (!holdsControl() || !FlxG::keys->justPressed(FlxKey::S)) return false;
    WidgetFocus::end();
    return true;
}
