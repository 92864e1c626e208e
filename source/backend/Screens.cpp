#include "backend/Screens.h"

#include "backend/BaseStage.h"
#include "backend/MusicBeatState.h"

const Class& Screens::find(const std::string& name) {
    if (const Class* screen = Class::resolve(name)) return *screen;
    throw Error("There is no screen " + name);
}

void Screens::switchTo(const std::string& name, std::span<const Value> arguments) {
    MusicBeatState::switchState(find(name).create(arguments).to<Ref<FlxState>>());
}
