// A running Lua script of a song. The game calls the script's hooks and sets its global variables, and the
// script calls functions of the game. Errors in a script are reported and never stop the game.
#pragma once

#include "core/core.h"
#include "lua/LuaState.h"

class FlxCamera;
class HScript;

class TambloLua final : public LuaState {
public:
    static const Class& classTable();
    // `script` is the path of a file, or Lua code. Adds the script to those of the song and runs it
    // immediately.
    void init(const std::string& script);

    std::string scriptName;               // the path of the script's file
    std::optional<std::string> modFolder; // the mod that contains the file
    bool closed = false;                  // the script has ended, or ends as soon as its running code returns
    Ref<HScript> hscript; // runs the HScript code that this script contains; null if there is none
    Map callbacks;        // functions that only this script can call, by name
    std::string lastCalledFunction;
    Map runtimeShaders; // fragment and vertex source by name
    Ref<FlxCamera> camTarget;

    // The script that is running or, between calls, the script that ran last.
    static Ref<TambloLua> lastCalledScript;
    // Functions that scripts have made for all scripts of the song.
    static Map customFunctions;

    // Calls a function of the script. Returns `HookAnswer::Continue` if the function doesn't exist, fails or
    // returns nothing.
    Value call(std::string_view function, Arguments arguments = {});
    Value call(std::string_view function, const List<Value>& arguments);
    // Ends the script. If its code is running, the script ends when that code returns.
    void stop();
    // This script, or null once it has ended.
    Ref<LuaState> lua() const;

    // Makes a function that only this script can call.
    void addLocalCallback(const std::string& name, const Value& function);
    // Reads the sources of a shader in a mod into `runtimeShaders`. False if there are none, or if shaders
    // are off.
    bool initLuaShader(const std::string& name);
    // Start a tween that changes numbers of an object, or of the receptor with this index, to `values`. With
    // a tag, they return the key of the tween in the screen's variables. Null without a tag, or if there is
    // no such object. `function` is the Lua function that error messages name.
    std::optional<std::string> oldTweenFunction(const std::optional<std::string>& tag,
                                                const std::string& path, const Record& values,
                                                double duration, const std::string& ease,
                                                const std::string& function);
    std::optional<std::string> noteTweenFunction(const std::optional<std::string>& tag, int index,
                                                 const Record& values, double duration,
                                                 const std::string& ease);

    // Returns the path of a script. The ending may be missing in `file`. Null if there is no such script.
    static std::optional<std::string> findScript(const std::string& file, const std::string& ending = ".lua");
    // Returns whether a global variable of the running script is true or, between calls, whether it is true
    // in any script of the song.
    static bool getBool(const std::string& variable);
    // Shows a message if getBool("luaDebugMode") or `ignoreCheck` is true. Scripts can turn off messages
    // about deprecated functions with "luaDeprecatedWarnings".
    static void luaTrace(const std::string& text, bool ignoreCheck = false, bool deprecated = false,
                         int color = -1);
    // Reports an error with the script's line in the terminal, and with "luaDebugMode" also on the screen.
    static void luaError(const std::string& text);
    // Reports that scripts call each other without end. Shown even without "luaDebugMode", because players
    // would otherwise only notice that hooks stop working.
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
    Value finishCall(LuaResult result, std::string_view function);
    Value findFunction(std::string_view name) const;
    void end();
    static void printError(const std::string& text);

    bool isOpen_ = true;
};
