#include "backend/ClientPrefs.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/addons/display/FlxRuntimeShader.h"
#include "kelvolua/DebugLuaText.h"
#include "kelvolua/HScript.h"
#include "kelvolua/HookAnswer.h"
#include "kelvolua/TambloLua.h"
#include "states/PlayState.h"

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
