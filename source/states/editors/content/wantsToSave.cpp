#include "states/editors/content/wantsToSave.h"

#include "backend/ui/WidgetFocus.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"

bool wantsToSave() {
    if (!FlxG::keys->pressed(FlxKey::CONTROL) || !FlxG::keys->justPressed(FlxKey::S)) return false;
    WidgetFocus::end();
    return true;
}
