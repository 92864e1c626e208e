#include "backend/topScreen.h"

#include "backend/CustomFadeTransition.h"
#include "flixel/FlxG.h"

Ref<FlxState> topScreen() {
    Ref<FlxState> screen = FlxG::state;
    while (screen && screen->subState() && !screen->subState().as<CustomFadeTransition>())
        screen = screen->subState();
    return screen;
}
