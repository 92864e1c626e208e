#include "kelvolua/CustomSubstate.h"

#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "hxvlc/flixel/FlxVideoSprite.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/SongScripts.h"
#include "states/PlayState.h"

namespace {
constexpr const char* unnamed = "unnamed";

void call(const char* hook, const List<Value>& arguments) {
    if (SongScripts::instance) SongScripts::instance->call(hook, arguments);
}
}

std::string CustomSubstate::name = unnamed;
Ref<CustomSubstate> CustomSubstate::instance;

const Class& CustomSubstate::classTable() {
    static const Class& table = define<CustomSubstate, MusicBeatSubstate>("kelvolua.CustomSubstate")
                                    .constructor<std::string>()
                                    .statics("name", &name)
                                    .statics("instance", &instance)
                                    .staticMethod("openCustomSubstate", &openCustomSubstate, {false})
                                    .staticMethod("closeCustomSubstate", &closeCustomSubstate)
                                    .staticMethod("insertToCustomSubstate", &insertToCustomSubstate, {-1});
    return table;
}

void CustomSubstate::init(const std::string& name) {
    ownName_ = name;
    setName(name);
    MusicBeatSubstate::init();
    set_cameras({FlxG::cameras->list.back()});
}

void CustomSubstate::setName(const std::string& name) {
    CustomSubstate::name = name;
    if (SongScripts::instance) SongScripts::instance->setOnHScript("customSubstateName", name);
}

void CustomSubstate::create() {
    instance = this;
    // Set the name again. If this substate has replaced another custom substate, that substate's destroy()
    // has just reset the name.
    setName(ownName_);
    SongScripts::instance->setOnHScript("customSubstate", instance);
    call("onCustomSubstateCreate", {Value(ownName_)});
    MusicBeatSubstate::create();
    call("onCustomSubstateCreatePost", {Value(ownName_)});
}

void CustomSubstate::update(double elapsed) {
    call("onCustomSubstateUpdate", {Value(ownName_), Value(elapsed)});
    MusicBeatSubstate::update(elapsed);
    call("onCustomSubstateUpdatePost", {Value(ownName_), Value(elapsed)});
}

void CustomSubstate::destroy() {
    if (isDestroyed()) return;
    call("onCustomSubstateDestroy", {Value(ownName_)});
    if (instance == this) instance = nullptr;
    if (SongScripts::instance) SongScripts::instance->setOnHScript("customSubstate", nullptr);
    setName(unnamed);
    MusicBeatSubstate::destroy();
}

void CustomSubstate::openCustomSubstate(const std::string& name, bool pauseGame) {
    PlayState& song = *PlayState::instance;
    if (song.isDead) return; // the substate would replace the game over screen, which restarts the song
    if (pauseGame) {
        FlxG::camera->set_followLerp(0);
        song.persistentUpdate = false;
        song.persistentDraw = true;
        song.paused = true;
        if (FlxG::sound->music) {
            FlxG::sound->music->pause();
            song.vocals->pause();
        }
        if (song.videoSprite) song.videoSprite->pause();
    }
    song.openSubState(make<CustomSubstate>(name));
}

bool CustomSubstate::closeCustomSubstate() {
    if (!instance) return false;
    PlayState::instance->closeSubState();
    return true;
}

bool CustomSubstate::insertToCustomSubstate(const std::string& tag, int position) {
    if (!instance) return false;
    const Value tagged = MusicBeatState::getVariables().get(tag);
    if (tagged.isNull()) return false;
    const Ref<FlxObject> object = tagged.to<Ref<FlxObject>>();
    if (!object) throw Error("Invalid Cast");
    if (position < 0)
        instance->add(object);
    else
        instance->insert(position, object);
    return true;
}

void CustomSubstate::addLuaFunctions() {
    LuaFunctions::add("openCustomSubstate", &openCustomSubstate);
    LuaFunctions::add("closeCustomSubstate", &closeCustomSubstate);
    LuaFunctions::add("insertToCustomSubstate", &insertToCustomSubstate, {-1});
}
