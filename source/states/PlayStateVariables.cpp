#include "backend/ClientPrefs.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "core/Files.h"
#include "core/Log.h"
#include "kelvolua/HScript.h"
#include "kelvolua/TambloLua.h"
#include "states/PlayState.h"

void PlayState::setOnScripts(const std::string& variable, const Value& value,
                             const List<std::string>& exclusions) {
    setOnLuas(variable, value, exclusions);
    setOnHScript(variable, value, exclusions);
}

void PlayState::setOnLuas(const std::string& variable, const Value& value,
                          const List<std::string>& exclusions) {
    if (!luaArray) return;
    for (std::size_t i = 0; i < luaArray.size(); ++i) {
        const Ref<TambloLua> script = luaArray[i];
        if (script && !(exclusions && exclusions.contains(script->scriptName))) script->set(variable, value);
    }
}

void PlayState::setOnHScript(const std::string& variable, const Value& value,
                             const List<std::string>& exclusions) {
    if (!hscriptArray) return;
    for (std::size_t i = 0; i < hscriptArray.size(); ++i) {
        const Ref<HScript> script = hscriptArray[i];
        if (!script || !script->origin || (exclusions && exclusions.contains(*script->origin))) continue;
        script->set(variable, value);
    }
}

// Of a mod, else of the game itself; empty when neither has it.
static std::string findScript(const std::string& file) {
    for (const std::string& path : {Paths::modFolders(file), Paths::getSharedPath(file)})
        if (Files::exists(path)) return path;
    return "";
}

// A file runs once at a time.
bool PlayState::startLuasNamed(const std::string& file) {
    const std::string path = findScript(file);
    if (path.empty()) return false;
    for (const Ref<TambloLua>& script : luaArray)
        if (script && script->scriptName == path) return false;
    make<TambloLua>(path);
    return true;
}

bool PlayState::startHScriptsNamed(const std::string& file) {
    const std::string path = findScript(file);
    if (path.empty() || Iris::instances.has(path)) return false;
    initHScript(path);
    return true;
}

void PlayState::startCharacterScripts(const std::string& character) {
    startLuasNamed("characters/" + character + ".lua");
    startHScriptsNamed("characters/" + character + ".hx");
}

void PlayState::initHScript(const std::string& path) {
    Ref<HScript> script;
    try {
        script = make<HScript>(nullptr, path);
        if (script->exists("onCreate")) script->executeCode("onCreate");
        trace("initialized hscript interp successfully: " + path);
        hscriptArray.push(script);
    } catch (const std::exception& error) {
        addTextToDebug("ERROR ON LOADING (" + path + ") - " + error.what(), int(0xFFFF0000));
        if (script) script->destroy();
    }
}

Value PlayState::getLuaObject(const std::string& tag) const { return variables[tag]; }

bool PlayState::initLuaShader(const std::string& name, int /*version*/) {
    if (!ClientPrefs::data->shaders) return false;
    if (runtimeShaders.has(name)) {
        traceWarning("Shader " + name + " was already initialized!");
        return true;
    }
    for (const std::string& folder : Mods::directoriesWithFile(Paths::getSharedPath(), "shaders/")) {
        const auto read = [&](const char* ending) {
            const std::string path = folder + name + ending;
            return Files::exists(path) ? Value(Files::read(path)) : Value();
        };
        const Value fragment = read(".frag"), vertex = read(".vert");
        if (fragment.isNull() && vertex.isNull()) continue;
        runtimeShaders.set(name, List<Value>{fragment, vertex});
        return true;
    }
    addTextToDebug("Missing shader " + name + " .frag AND .vert files!", int(0xFFFF0000));
    return false;
}
