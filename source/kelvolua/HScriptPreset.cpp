// The classes, functions and variables that HScript code can use without an import.
#include "backend/Controls.h"
#include "backend/MusicBeatState.h"
#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "flixel/input/gamepad/FlxGamepadInputID.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"
#include "flixel/util/FlxColor.h"
#include "kelvolua/HScript.h"
#include "kelvolua/HookAnswer.h"
#include "kelvolua/InputQueries.h"
#include "kelvolua/LuaUtils.h"
#include "kelvolua/SongScripts.h"
#include "kelvolua/TambloLua.h"

namespace {
constexpr std::pair<const char*, const char*> classes[] = {
    {"Type", "Type"},
    {"File", "sys.io.File"},
    {"FileSystem", "sys.FileSystem"},
    {"FlxG", "flixel.FlxG"},
    {"FlxMath", "flixel.math.FlxMath"},
    {"FlxSprite", "flixel.FlxSprite"},
    {"FlxText", "flixel.text.FlxText"},
    {"FlxCamera", "flixel.FlxCamera"},
    {"KelvoCamera", "backend.KelvoCamera"},
    {"FlxTimer", "flixel.util.FlxTimer"},
    {"FlxTween", "flixel.tweens.FlxTween"},
    {"FlxEase", "flixel.tweens.FlxEase"},
    {"FlxColor", "kelvolua.CustomFlxColor"},
    {"Countdown", "backend.Countdown"},
    {"PlayState", "states.PlayState"},
    {"Paths", "backend.Paths"},
    {"Conductor", "backend.Conductor"},
    {"ClientPrefs", "backend.ClientPrefs"},
    {"Character", "objects.Character"},
    {"Alphabet", "objects.Alphabet"},
    {"Note", "objects.Note"},
    {"CustomSubstate", "kelvolua.CustomSubstate"},
    {"FlxRuntimeShader", "flixel.addons.display.FlxRuntimeShader"},
    {"ShaderFilter", "openfl.filters.ShaderFilter"},
    {"StringTools", "StringTools"},
    {"FlxAnimate", "flxanimate.KelvoFlxAnimate"},
};

using enum InputQueries::State;

// Sets a variable of the screen. All Lua and HScript scripts share these variables.
Value setVar(const std::string& name, const Value& value) {
    MusicBeatState::getVariables().set(name, value);
    return value;
}
Value getVar(const std::string& name) { return MusicBeatState::getVariables().get(name); }
bool removeVar(const std::string& name) { return MusicBeatState::getVariables().remove(name); }

void debugPrint(const std::string& text, const std::optional<int>& color) {
    SongScripts::instance->print(text, color.value_or(FlxColor::WHITE));
}

// An unknown button is never pressed.
template<InputQueries::State state> bool anyGamepad(const std::string& input) {
    const std::optional<int> button = FlxGamepadInputID::fromString(upperCase(input));
    return button && FlxG::gamepads->anyHasState(*button, state);
}

double gamepadAnalogX(int id, const std::optional<bool>& leftStick) {
    return InputQueries::gamepadAnalogX(id, leftStick.value_or(true));
}
double gamepadAnalogY(int id, const std::optional<bool>& leftStick) {
    return InputQueries::gamepadAnalogY(id, leftStick.value_or(true));
}

void createGlobalCallback(const std::string& name, const Value& function) {
    TambloLua::customFunctions.set(name, function);
    for (const Ref<TambloLua>& script : SongScripts::instance->luaArray) {
        if (!script || !script->lua()) continue;
        script->callbacks.remove(name);
        script->addFunction(name);
    }
}
}

void HScript::preset() {
    Iris::preset();
    for (const auto& [name, type] : classes) set(name, Value(Class::resolve(type)));
    bindFunctions();

    set("parentLua", parentLua);
    set("this", Value(static_cast<const Object*>(this)));
    set("game", FlxG::state);
    set("controls", Controls::instance);
    set("buildTarget", LuaUtils::getBuildTarget());
    const Value overlay = Class::resolve("kelvolua.CustomSubstate");
    set("customSubstate", overlay.get("instance"));
    set("customSubstateName", overlay.get("name"));
    set("Function_Stop", HookAnswer::Stop);
    set("Function_Continue", HookAnswer::Continue);
    set("Function_StopLua", HookAnswer::StopLua);
    set("Function_StopHScript", HookAnswer::StopHScript);
    set("Function_StopAll", HookAnswer::StopAll);
}

void HScript::bindFunctions() {
    const auto add = [this]<class R, class... A>(const char* name, R (*function)(A...)) {
        set(name, Function<R(A...)>(function));
    };
    add("setVar", &setVar);
    add("getVar", &getVar);
    add("removeVar", &removeVar);
    add("debugPrint", &debugPrint);
    add("keyboardJustPressed", &InputQueries::keyboard<JustPressed>);
    add("keyboardPressed", &InputQueries::keyboard<Pressed>);
    add("keyboardReleased", &InputQueries::keyboard<JustReleased>);
    add("anyGamepadJustPressed", &anyGamepad<JustPressed>);
    add("anyGamepadPressed", &anyGamepad<Pressed>);
    add("anyGamepadReleased", &anyGamepad<JustReleased>);
    add("gamepadAnalogX", &gamepadAnalogX);
    add("gamepadAnalogY", &gamepadAnalogY);
    add("gamepadJustPressed", &InputQueries::gamepad<JustPressed>);
    add("gamepadPressed", &InputQueries::gamepad<Pressed>);
    add("gamepadReleased", &InputQueries::gamepad<JustReleased>);
    add("keyJustPressed", &InputQueries::action<JustPressed>);
    add("keyPressed", &InputQueries::action<Pressed>);
    add("keyReleased", &InputQueries::action<JustReleased>);
    add("createGlobalCallback", &createGlobalCallback);

    // These functions use the script itself. The script holds them, so with a strong reference both would
    // keep each other alive for ever.
    const Weak<HScript> weak = this;
    set("getModSetting",
        Function<Value(std::string, std::optional<std::string>)>(
            [weak](const std::string& key, const std::optional<std::string>& mod) -> Value {
                const Ref<HScript> self = weak.lock();
                if (const auto folder = mod || !self ? mod : self->modFolder)
                    return LuaUtils::getModSetting(key, *folder);
                debugPrint("getModSetting: Argument #2 is null and script is not inside a packed Mod folder!",
                           FlxColor::RED);
                return {};
            }));
    set("createCallback",
        Function<void(std::string, Value, Ref<TambloLua>)>(
            [weak](const std::string& name, const Value& function, const Ref<TambloLua>& script) {
                const Ref<HScript> self = weak.lock();
                const Ref<TambloLua> target = script || !self ? script : self->parentLua;
                if (target) return target->addLocalCallback(name, function);
                TambloLua::luaError("createCallback (" + name + "): 3rd argument is null");
            }));
    set("addHaxeLibrary",
        Function<void(std::string, std::string)>([weak](const std::string& name, const std::string& package) {
            const std::string path = package.empty() ? name : package + "." + name;
            if (const Ref<HScript> self = weak.lock()) self->set(name, Value(Class::resolve(path)));
        }));
}
