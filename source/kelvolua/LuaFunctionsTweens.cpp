// Lua functions for tweens and timers.
#include "backend/CoolUtil.h"
#include "backend/MusicBeatState.h"
#include "core/Numbers.h"
#include "core/Path.h"
#include "core/Unicode.h"
#include "flixel/FlxCamera.h"
#include "flixel/FlxSprite.h"
#include "flixel/group/FlxTypedGroup.h"
#include "flixel/tweens/FlxTween.h"
#include "flixel/util/FlxColor.h"
#include "flixel/util/FlxTimer.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/LuaUtils.h"
#include "kelvolua/SongScripts.h"
#include "kelvolua/TambloLua.h"
#include "states/PlayState.h"

#include <algorithm>
#include <cmath>

namespace {
using Tag = std::optional<std::string>;
using Tweened = Function<void(Ref<FlxTween>)>;
constexpr double shortestTime = 0.001; // of a timer, in seconds

std::string keyOf(const std::string& kind, const std::string& tag) {
    return LuaUtils::formatVariable(kind + "_" + tag);
}

// Calls functions in the Lua scripts of the song in which this object was created. Does nothing once the
// player has left that song.
class Hook {
public:
    void call(const std::string& function, const List<Value>& arguments) const {
        if (const Ref<SongScripts> scripts = scripts_.lock()) scripts->callOnLuas(function, arguments);
    }

private:
    Weak<SongScripts> scripts_ = SongScripts::instance;
};

// Starts a tween. With a tag, the screen's variables hold the tween until it ends, and then the scripts'
// onTweenCompleted() is called.
template<class Start>
Tag keepTween(const Tag& tag, const List<Value>& hookArguments, const std::string& ease, Start start) {
    FlxTweenOptions options{.ease = LuaUtils::getTweenEaseByString(ease)};
    if (!tag) {
        start(options);
        return {};
    }
    const Map variables = MusicBeatState::getVariables();
    const std::string key = keyOf("tween", *tag);
    options.onComplete = [variables, key, hookArguments, hook = Hook()](Ref<FlxTween>) {
        variables.remove(key); // before the hook, which may start a tween with the same tag
        hook.call("onTweenCompleted", hookArguments);
    };
    const Ref<FlxTween> tween = start(options);
    variables.set(key, tween);
    return key;
}

// Returns the end values of a tween as numbers. They may be given as texts, because the values of events are
// texts. Throws if a value isn't a number, or if the object has no number with that name.
Record checkedValues(const Value& target, const Record& values) {
    const Record numbers;
    values.forEach([&](const std::string& name, const Value& value) {
        const Value end = value.isText() ? Value(parseFloat(value.asText())) : value;
        if (!end.isNumber() || std::isnan(end.asNumber()))
            throw Error("Can't tween " + name + " to " + value.toText());
        if (!Path(name).get(target).isNumber()) throw Error("Can't tween " + name + ": it is not a number");
        numbers.set(name, end);
    });
    return numbers;
}
}

Tag TambloLua::oldTweenFunction(const Tag& tag, const std::string& path, const Record& values,
                                double duration, const std::string& ease, const std::string& function) {
    const Value target = LuaUtils::tweenPrepare(tag, path);
    if (target.isNull()) {
        TambloLua::luaError(function + ": Couldnt find object: " + path);
        return {};
    }
    const Record ends = checkedValues(target, values);
    return keepTween(tag, {Value(tag), Value(path)}, ease, [&](const FlxTweenOptions& options) {
        return FlxTween::tween(target, ends, duration, options);
    });
}

Tag TambloLua::noteTweenFunction(const Tag& tag, int index, const Record& values, double duration,
                                 const std::string& ease) {
    if (!PlayState::instance) return {};
    const auto& receptors = PlayState::instance->strumLineNotes->members;
    if (receptors.empty()) throw Error("Mod by 0 Error.");
    const Ref<FlxBasic> receptor = receptors[index % int(receptors.size())];
    if (!receptor) return {};
    const Record ends = checkedValues(receptor, values);
    if (tag) LuaUtils::cancelTween(keyOf("tween", *tag));
    return keepTween(tag, {Value(tag)}, ease, [&](const FlxTweenOptions& options) {
        return FlxTween::tween(receptor, ends, duration, options);
    });
}

namespace {
// A string literal as a template argument, for the names of functions and fields.
template<std::size_t size> struct Word {
    constexpr Word(const char (&text)[size]) { std::copy_n(text, size, letters); }
    char letters[size];
};

template<Word function, Word field>
Tag doTween(const Tag& tag, const std::string& path, const Value& value, double duration,
            const std::string& ease) {
    return TambloLua::lastCalledScript->oldTweenFunction(tag, path, {{field.letters, value}}, duration, ease,
                                                         function.letters);
}

template<Word field>
Tag noteTween(const Tag& tag, int index, const Value& value, double duration, const std::string& ease) {
    return TambloLua::lastCalledScript->noteTweenFunction(tag, index, {{field.letters, value}}, duration,
                                                          ease);
}

std::string cameraField(const std::string& name) {
    const std::string word = lowerCase(name);
    for (const char* field : {"camGame", "camHigh", "camHUD", "camOther"})
        if (const std::string known = lowerCase(field); word == known || word == known.substr(3))
            return field;
    return MusicBeatState::getVariables().get(name).to<Ref<FlxCamera>>() ? name : "camGame";
}

Tag doTweenZoom(const Tag& tag, const std::string& camera, const Value& value, double duration,
                const std::string& ease) {
    return TambloLua::lastCalledScript->oldTweenFunction(tag, cameraField(camera), {{"zoom", value}},
                                                         duration, ease, "doTweenZoom");
}

Tag doTweenColor(const Tag& tag, const std::string& path, const std::string& color, double duration,
                 const std::string& ease) {
    const Value target = LuaUtils::tweenPrepare(tag, path);
    if (target.isNull()) {
        TambloLua::luaError("doTweenColor: Couldnt find object: " + path);
        return {};
    }
    const double alpha = std::floor(target.get("alpha").toFloat() * 255 + 0.5);
    const int from = FlxColor::withAlpha(target.get("color").toInt(), int(std::clamp(alpha, 0., 255.)));
    return keepTween(tag, {Value(tag), Value(path)}, ease, [&](const FlxTweenOptions& options) {
        return FlxTween::color(target.to<Ref<FlxSprite>>(), duration, from, CoolUtil::colorFromString(color),
                               options);
    });
}

Tag startTween(const Tag& tag, const std::string& path, const Value& values, double duration,
               const Value& settings) {
    const Value target = LuaUtils::tweenPrepare(tag, path);
    if (target.isNull()) {
        TambloLua::luaError("startTween: Couldnt find object: " + path);
        return {};
    }
    if (!values.isRecord()) {
        TambloLua::luaError("startTween: No values on 2nd argument!");
        return {};
    }
    const Record ends = checkedValues(target, values.to<Record>());

    const Map variables = MusicBeatState::getVariables();
    FlxTweenOptions options;
    if (const Record given = LuaUtils::getLuaTween(settings)) {
        const Value name = tag ? Value("tween_" + LuaUtils::formatVariable(*tag)) : Value();
        const auto callback = [&](const char* event) -> Tweened {
            const Value function = given[event];
            if (function.isNull()) return nullptr;
            return [name, path, function = function.toText(), hook = Hook()](Ref<FlxTween>) {
                hook.call(function, {name, Value(path)});
            };
        };
        options = {.type = given["type"].to<FlxTweenType>(),
                   .ease = given["ease"].to<Function<double(double)>>(),
                   .startDelay = given["startDelay"].toFloat(),
                   .loopDelay = given["loopDelay"].toFloat(),
                   .onStart = callback("onStart"),
                   .onUpdate = callback("onUpdate")};
        const Tweened onComplete = callback("onComplete");
        const bool isForgotten = tag && options.type == FlxTweenType::ONESHOT;
        options.onComplete = [variables, tag, isForgotten, onComplete](Ref<FlxTween> tween) {
            if (isForgotten) variables.remove(*tag);
            if (onComplete) onComplete(tween);
        };
    }
    const Ref<FlxTween> tween = FlxTween::tween(target, ends, duration, options);
    if (tag) variables.set(*tag, tween);
    return tag;
}

std::string runTimer(const std::string& tag, double time, int loops) {
    LuaUtils::cancelTimer(tag);
    const Map variables = MusicBeatState::getVariables();
    const std::string key = keyOf("timer", tag);
    const auto onComplete = [variables, key, tag, hook = Hook()](Ref<FlxTimer> timer) {
        // Before the hook, which may start a timer with the same tag.
        if (timer->finished) variables.remove(key);
        hook.call("onTimerCompleted", {Value(tag), Value(timer->loops), Value(timer->loopsLeft())});
    };
    const auto timer = make<FlxTimer>();
    timer->start(std::max(time, shortestTime), onComplete, loops);
    variables.set(key, timer);
    return key;
}
}

void LuaFunctions::addTweens() {
    add("startTween", &startTween);
    add("doTweenX", &doTween<"doTweenX", "x">, {"linear"});
    add("doTweenY", &doTween<"doTweenY", "y">, {"linear"});
    add("doTweenAngle", &doTween<"doTweenAngle", "angle">, {"linear"});
    add("doTweenAlpha", &doTween<"doTweenAlpha", "alpha">, {"linear"});
    add("doTweenZoom", &doTweenZoom, {"linear"});
    add("doTweenColor", &doTweenColor, {"linear"});
    add("noteTweenX", &noteTween<"x">, {"linear"});
    add("noteTweenY", &noteTween<"y">, {"linear"});
    add("noteTweenAngle", &noteTween<"angle">, {"linear"});
    add("noteTweenAlpha", &noteTween<"alpha">, {"linear"});
    add("noteTweenDirection", &noteTween<"direction">, {"linear"});
    add("cancelTween", &LuaUtils::cancelTween);
    add("runTimer", &runTimer, {1, 1});
    add("cancelTimer", &LuaUtils::cancelTimer);
}
