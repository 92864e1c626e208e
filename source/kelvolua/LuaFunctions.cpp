#include "kelvolua/LuaFunctions.h"

#include "backend/LuaCallbacks.h"
#include "core/Numbers.h"
#include "kelvolua/CustomSubstate.h"
#include "kelvolua/DeprecatedFunctions.h"
#include "kelvolua/ExtraFunctions.h"
#include "kelvolua/FlxAnimateFunctions.h"
#include "kelvolua/HScript.h"
#include "kelvolua/ReflectionFunctions.h"
#include "kelvolua/ShaderFunctions.h"
#include "kelvolua/TextFunctions.h"

void LuaFunctions::addCallable(const std::string& name, Callable* function) {
    LuaCallbacks::all.set(name, Value(function));
}

bool LuaFunctions::hasNumber(const std::string& text) {
    return parseInt(text) || !std::isnan(parseFloat(text));
}

void LuaFunctions::addAll() {
    // The order matters: a function replaces an earlier one of the same name.
    static const auto families = {&addCamera,
                                  &addSprites,
                                  &addTweens,
                                  &addSounds,
                                  &addInput,
                                  &addSong,
                                  &addCutscenes,
                                  &addOwn,
                                  &addScripts,
                                  &HScript::addLuaFunctions,
                                  &FlxAnimateFunctions::addLuaFunctions,
                                  &ReflectionFunctions::addLuaFunctions,
                                  &TextFunctions::addLuaFunctions,
                                  &ExtraFunctions::addLuaFunctions,
                                  &CustomSubstate::addLuaFunctions,
                                  &ShaderFunctions::addLuaFunctions,
                                  &DeprecatedFunctions::addLuaFunctions};
    static const bool isDone = [] {
        for (const auto add : families) add();
        return true;
    }();
    static_cast<void>(isDone);
}
