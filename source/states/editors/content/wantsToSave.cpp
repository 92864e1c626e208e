#include "states/editors/content/wantsToSave.h"

#include "backend/ui/WidgetFocus.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"

bool wantsToSave() {
    // Quick fingers let go of the one in the frame in which they press the other.
    const bool isHeld = FlxG::keys->pressed(FlxKey::CONTROL) || FlxG::keys->justReleased(FlxKey::CONTROL);
    if (!isHeld || !FlxG::keys->justPressed(FlxKey::S)) return false;
    WidgetFocus::end();
    return true;
}
