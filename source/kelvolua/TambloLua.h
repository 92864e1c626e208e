// A running Lua script of a song: the game calls its hooks and sets its globals, it calls the game's
// functions. What fails in a script is reported on the screen and never stops the game.
#pragma once

#include "core/core.h"
#include "lua/LuaState.h"

class FlxCamera;
class HScript;

class TambloLua final : public LuaState {
public:
    static const Class& classTable();
    // A file's path, or Lua code. It runs at once, as the last of the song's scripts.
    void init(const std::string& script);

    std::string scriptName;               // the path
    std::optional<std::string> modFolder; // the mod that the file lies in
    bool closed = false;                  // it answers no more and is about to leave the song's list
    Ref<HScript> hscript;                 // the code in the other language that it brought along
    Map callbacks;                        // functions of the game for this script only
    std::string lastCalledFunction;
    Map runtimeShaders; // fragment and vertex source by name
    Ref<FlxCamera> camTarget;

    // The script whose code runs or ran last.
    static Ref<TambloLua> lastCalledScript;
    // Functions that scripts have made for all scripts of the song.
    static Map customFunctions;

    // Runs a hook. Without an answer, or such a hook, it is `HookAnswer::Continue`.
    Value call(std::string_view function, Arguments arguments = {});
    Value call(std::string_view function, const List<Value>& arguments);
    // A script that is running ends when its last call returns.
    void stop();
    // The Lua program itself, null once it has ended.
    Ref<LuaState> lua() const;

    // Makes a function that only this script can call.
    void addLocalCallback(const std::string& name, const Value& function);
    // Finds the sources of a shader in the mods. False when there are none.
    bool initLuaShader(const std::string& name);
    // Move an object, or a receptor, to the given values. The answer is the name under which the screen keeps
    // a tagged tween. `function` is named when there is no such object.
    std::optional<std::string> oldTweenFunction(const std::optional<std::string>& tag,
                                                const std::string& path, const Record& values,
                                                double duration, const std::string& ease,
                                                const std::string& function);
    std::optional<std::string> noteTweenFunction(const std::optional<std::string>& tag, int index,
                                                 const Record& values, double duration,
                                                 const std::string& ease);

    // The path of a script file, with or without its ending; null when there is none.
    static std::optional<std::string> findScript(const std::string& file, const std::string& ending = ".lua");
    // Whether a global of the last called script is true.
    static bool getBool(const std::string& variable);
    // Shows a message, but only to script authors: while that script's "luaDebugMode" is true, or if forced.
    static void luaTrace(const std::string& text, bool ignoreCheck = false, bool deprecated = false,
                         int color = -1);
    // An error, in red and with the script's line. The terminal has it also without "luaDebugMode".
    static void luaError(const std::string& text);
    // Shown in any case: hooks that fire each other would else just stop working.
    static void reportOverflow(const std::string& function);

protected:
    Value callGame(std::string_view name, Arguments arguments) override;
    std::string explain(const std::exception& error) const override;
    Value callBack(const LuaFunction& function, Arguments arguments) override;
    Value luaForm(const Value& value) override;

private:
    class Running;
    void load(const std::string& script);
    void setVariables(const std::string& script);
    void addFunctions();
    Value answer(LuaResult result, std::string_view function);
    Value findFunction(std::string_view name) const;
    void end();
    static void printError(const std::string& text);

    bool isOpen_ = true;
};
