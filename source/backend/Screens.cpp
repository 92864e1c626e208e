#include "backend/Screens.h"

#include "backend/MusicBeatState.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"
#include "flixel/FlxSubState.h"

bool Screens::has(const std::string& name) { return Class::resolve(name); }

bool Screens::open(const std::string& name, std::initializer_list<Value> arguments) {
    const Class* const type = Class::resolve(name);
    if (!type) {
        playSound("cancelMenu");
        return false;
    }
    const Ref<FlxState> screen = type->create(arguments).to<Ref<FlxState>>();
    if (const Ref<FlxSubState> overlay = screen.as<FlxSubState>())
        FlxG::state->openSubState(overlay);
    else
        MusicBeatState::switchState(screen);
    return true;
}
