// The song's scripts: starting and stopping them, calls and values for them, their messages and shaders.
#include "backend/ClientPrefs.h"
#include "backend/CoolUtil.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "core/Files.h"
#include "core/Log.h"
#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "flixel/addons/display/FlxRuntimeShader.h"
#include "kelvolua/DebugLuaText.h"
#include "kelvolua/HScript.h"
#include "kelvolua/HookAnswer.h"
#include "kelvolua/TambloLua.h"
#include "states/PlayState.h"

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

void PlayState::startScriptsIn(const std::string& folder) {
    for (const std::string& place : Mods::directoriesWithFile(Paths::getSharedPath(), folder)) {
        for (const std::string& name : CoolUtil::namesIn(place)) {
            const std::string lowerName = lowerCase(name);
            if (lowerName.ends_with(".lua")) make<TambloLua>(place + name);
            if (lowerName.ends_with(".hx")) initHScript(place + name);
        }
    }
}

void PlayState::startNoteAndEventScripts() {
    using Start = bool (PlayState::*)(const std::string&);
    const auto startAll = [&](Start start, const std::string& ending) {
        for (const std::string& type : noteTypes.copy()) (this->*start)("custom_notetypes/" + type + ending);
        for (const std::string& event : eventsPushed.copy())
            (this->*start)("custom_events/" + event + ending);
    };
    startAll(&PlayState::startLuasNamed, ".lua");
    startAll(&PlayState::startHScriptsNamed, ".hx");
    noteTypes = {};
    eventsPushed = {};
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

void PlayState::stopScripts() {
    // A script may have put null in the place of these lists, or into them.
    const auto forEach = [](const auto& scripts, const auto& end) {
        if (!scripts) return;
        for (const auto& script : scripts.copy())
            if (script) end(*script);
    };
    forEach(luaArray, [](TambloLua& script) {
        script.call("onDestroy");
        script.stop();
    });
    luaArray = nullptr;
    TambloLua::customFunctions.clear();
    forEach(hscriptArray, [](HScript& script) {
        if (script.exists("onDestroy")) script.executeCode("onDestroy");
        script.destroy();
    });
    hscriptArray = nullptr;
}

namespace {
// The answers that count as none.
bool isIgnored(const Value& answer, const List<Value>& ignored) {
    return answer.isNull() || (answer.isText() && answer.asText() == HookAnswer::Continue) ||
           (ignored && ignored.contains(answer));
}

// Takes one script's answer into the result. True when no further script is to be asked.
bool fold(const Value& answer, std::string_view stop, bool ignoreStops, const List<Value>& ignored,
          std::string& result) {
    if (isIgnored(answer, ignored)) return false;
    result = answer.toText();
    return !ignoreStops && (result == stop || result == HookAnswer::StopAll);
}

bool isExcluded(const std::string& script, const List<std::string>& exclusions) {
    return exclusions && exclusions.contains(script);
}

template<class Script, class Ended> void dropEnded(const List<Ref<Script>>& scripts, Ended hasEnded) {
    if (!scripts) return;
    for (std::size_t i = scripts.size(); i-- > 0;)
        if (hasEnded(scripts[i])) scripts.removeAt(i);
}
}

// Scripts that end meanwhile leave their lists with the outermost one: the walks go by position.
struct PlayState::Broadcast {
    explicit Broadcast(PlayState& song) : song(song) { ++song.broadcasts_; }
    ~Broadcast() {
        if (--song.broadcasts_ > 0) return;
        dropEnded(song.luaArray, [](const Ref<TambloLua>& script) { return !script || script->closed; });
        dropEnded(song.hscriptArray, [](const Ref<HScript>& script) { return !script || !script->origin; });
    }
    PlayState& song;
};

std::string PlayState::callOnScripts(const std::string& function, const List<Value>& arguments,
                                     bool ignoreStops, const List<std::string>& exclusions,
                                     const List<Value>& ignored) {
    const std::string answer = callOnLuas(function, arguments, ignoreStops, exclusions, ignored);
    if (!isIgnored(answer, ignored)) return answer;
    return callOnHScript(function, arguments, ignoreStops, exclusions, ignored);
}

std::string PlayState::callOnLuas(const std::string& function, const List<Value>& arguments, bool ignoreStops,
                                  const List<std::string>& exclusions, const List<Value>& ignored) {
    std::string result(HookAnswer::Continue);
    const Broadcast broadcast(*this);
    // A script that starts meanwhile is called as well.
    for (std::size_t i = 0; luaArray && i < luaArray.size(); ++i) {
        const Ref<TambloLua> script = luaArray[i];
        if (!script || script->closed || isExcluded(script->scriptName, exclusions)) continue;
        if (fold(script->call(function, arguments), HookAnswer::StopLua, ignoreStops, ignored, result)) break;
    }
    return result;
}

std::string PlayState::callOnHScript(const std::string& function, const List<Value>& arguments,
                                     bool ignoreStops, const List<std::string>& exclusions,
                                     const List<Value>& ignored) {
    std::string result(HookAnswer::Continue);
    const Broadcast broadcast(*this);
    for (std::size_t i = 0; hscriptArray && i < hscriptArray.size(); ++i) {
        const Ref<HScript> script = hscriptArray[i];
        if (!script || !script->origin || !script->exists(function)) continue;
        if (isExcluded(*script->origin, exclusions)) continue;
        // An error is shown by the script's own report.
        const Ref<IrisCall> call = script->call(function, arguments);
        if (call && fold(call->returnValue, HookAnswer::StopHScript, ignoreStops, ignored, result)) break;
    }
    return result;
}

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

Value PlayState::getLuaObject(const std::string& tag) const { return variables[tag]; }

void PlayState::addTextToDebug(const std::string& text, int color) {
    traceLine(text);
    if (!luaDebugGroup) return;
    const auto line = luaDebugGroup->recycle(&DebugLuaText::classTable()).as<DebugLuaText>();
    line->set_text(text);
    line->set_color(color);
    line->disableTime = 6;
    line->set_alpha(1);
    const double top = ClientPrefs::data->showFPS ? 26 : 8; // below the frame counter
    line->setPosition(10, top - line->height());
    const double step = line->height() + 2;
    luaDebugGroup->add(line);
    luaDebugGroup->each<DebugLuaText>([&](DebugLuaText& other) {
        if (!other.alive()) return;
        other.set_y(other.y() + step);
        if (other.y() >= FlxG::height) other.kill(); // at once: a loop may write thousands of lines
    });
}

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

Ref<FlxRuntimeShader> PlayState::createRuntimeShader(const std::string& name) {
    if (!ClientPrefs::data->shaders) return make<FlxRuntimeShader>();
    if (!runtimeShaders.has(name) && !initLuaShader(name)) {
        traceOnce("Shader " + name + " is missing!");
        return make<FlxRuntimeShader>();
    }
    const Value sources = runtimeShaders.get(name);
    const auto shader = make<FlxRuntimeShader>(sources.at(0).to<std::optional<std::string>>(),
                                               sources.at(1).to<std::optional<std::string>>());
    shader->name = name;
    return shader;
}
