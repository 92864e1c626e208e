// Lua functions by which scripts start, end and call each other, and share variables.
#include "backend/MusicBeatState.h"
#include "core/Log.h"
#include "kelvolua/HScript.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/ReflectionFunctions.h"
#include "kelvolua/SongScripts.h"
#include "kelvolua/TambloLua.h"

namespace {
using Names = List<std::string>;
using Values = List<Value>;

// The scripts to skip: the named ones, and with `ignoreSelf` also the calling script.
Names excluded(const Names& named, bool ignoreSelf) {
    const Names names = named ? named.copy() : Names();
    const std::string& self = TambloLua::lastCalledScript->scriptName;
    if (ignoreSelf && !names.contains(self)) names.push(self);
    return names;
}

using Set = void (SongScripts::*)(const std::string&, const Value&, const Names&);
template<Set set>
void setOn(const std::string& variable, const Value& value, bool ignoreSelf, const Names& exclusions) {
    (*SongScripts::instance.*set)(variable, value, excluded(exclusions, ignoreSelf));
}

using Call = std::string (SongScripts::*)(const std::string&, const Values&, bool, const Names&,
                                          const Values&);
template<Call call>
std::string callOn(const std::string& function, const Values& arguments, bool ignoreStops, bool ignoreSelf,
                   const Names& exclusions, const Values& ignored) {
    return (*SongScripts::instance.*call)(function, arguments, ignoreStops, excluded(exclusions, ignoreSelf),
                                          ignored);
}

std::vector<Ref<TambloLua>> luasOf(const std::string& file) {
    std::vector<Ref<TambloLua>> found;
    const std::optional<std::string> path = TambloLua::findScript(file);
    for (const Ref<TambloLua>& script : SongScripts::instance->luaArray)
        if (path && script->scriptName == *path) found.push_back(script);
    return found;
}

std::vector<Ref<HScript>> hscriptsOf(const std::string& file) {
    std::vector<Ref<HScript>> found;
    const std::optional<std::string> path = TambloLua::findScript(file, ".hx");
    for (const Ref<HScript>& script : SongScripts::instance->hscriptArray)
        if (path && script && script->origin == *path) found.push_back(script);
    return found;
}

Names getRunningScripts() {
    Names names;
    for (const Ref<TambloLua>& script : SongScripts::instance->luaArray) names.push(script->scriptName);
    return names;
}

Value callScript(const std::string& file, const std::string& function, const Values& arguments) {
    const auto scripts = luasOf(file);
    return scripts.empty() ? Value() : scripts.front()->call(function, arguments);
}

bool isRunning(const std::string& file) { return !luasOf(file).empty() || !hscriptsOf(file).empty(); }

Value setVar(const std::string& name, const Value& value) {
    MusicBeatState::getVariables().set(name, ReflectionFunctions::parseSingleInstance(value));
    return value;
}

Value getVar(const std::string& name) { return MusicBeatState::getVariables().get(name); }

// Returns the path of a script that is about to start. If the script doesn't exist or can't start now,
// reports that and returns null.
std::optional<std::string> startable(const std::string& function, const std::string& file,
                                     const std::string& ending, bool isRunning) {
    const std::optional<std::string> path = TambloLua::findScript(file, ending);
    if (!path)
        TambloLua::luaError(function + ": Script doesn't exist!");
    else if (isRunning)
        TambloLua::luaTrace(function + ": The script \"" + *path + "\" is already running!");
    else if (SongScripts::instance->isFull())
        TambloLua::luaError(function + ": A thousand scripts are running already!");
    else
        return path;
    return {};
}

void addLuaScript(const std::string& file, bool ignoreRunning) {
    const bool isRunning = !ignoreRunning && !luasOf(file).empty();
    if (const auto path = startable("addLuaScript", file, ".lua", isRunning)) make<TambloLua>(*path);
}

void addHScript(const std::string& file, bool ignoreRunning) {
    const bool isRunning = !ignoreRunning && !hscriptsOf(file).empty();
    if (const auto path = startable("addHScript", file, ".hx", isRunning))
        SongScripts::instance->initHScript(*path);
}

bool removeLuaScript(const std::string& file) {
    const auto scripts = luasOf(file);
    for (const Ref<TambloLua>& script : scripts) {
        trace("Closing lua script " + script->scriptName);
        script->stop();
    }
    if (scripts.empty()) TambloLua::luaError("removeLuaScript: Script " + file + " isn't running!");
    return !scripts.empty();
}

bool removeHScript(const std::string& file) {
    const auto scripts = hscriptsOf(file);
    for (const Ref<HScript>& script : scripts) {
        trace("Closing hscript " + *script->origin);
        script->destroy();
    }
    if (scripts.empty()) TambloLua::luaError("removeHScript: Script " + file + " isn't running!");
    return !scripts.empty();
}
}

void LuaFunctions::addScripts() {
    add("getRunningScripts", &getRunningScripts);
    add("setOnScripts", &setOn<&SongScripts::set>, {false, nullptr});
    add("setOnHScript", &setOn<&SongScripts::setOnHScript>, {false, nullptr});
    add("setOnLuas", &setOn<&SongScripts::setOnLuas>, {false, nullptr});
    add("callOnScripts", &callOn<&SongScripts::call>, {nullptr, false, true, nullptr, nullptr});
    add("callOnLuas", &callOn<&SongScripts::callOnLuas>, {nullptr, false, true, nullptr, nullptr});
    add("callOnHScript", &callOn<&SongScripts::callOnHScript>, {nullptr, false, true, nullptr, nullptr});
    add("callScript", &callScript);
    add("isRunning", &isRunning);
    add("setVar", &setVar);
    add("getVar", &getVar);
    add("addLuaScript", &addLuaScript, {false});
    add("addHScript", &addHScript, {false});
    add("removeLuaScript", &removeLuaScript);
    add("removeHScript", &removeHScript);
}
