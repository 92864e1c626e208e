// The Lua and HScript scripts of a song. This object is a part of the gameplay screen: scripts see its
// members as members of the screen.
#pragma once

#include "core/core.h"

#include <unordered_set>

class FlxRuntimeShader;
class FlxTypedGroup;
class HScript;
class TambloLua;

class SongScripts final : public Object {
public:
    explicit SongScripts(Object* screen);
    static Ref<SongScripts> instance; // null if no song is being played

    // The running scripts, in the order in which they started. Null once the song has been left.
    List<Ref<TambloLua>> luaArray;
    List<Ref<HScript>> hscriptArray;

    // These call a function in all scripts that have it. They return the last answer, or
    // `HookAnswer::Continue` if there is none. Values in `ignored` don't count as answers. A script's answer
    // can skip the remaining scripts (see HookAnswer), unless `ignoreStops` is true. call() only goes on to
    // the HScripts if no Lua script has answered.
    std::string call(const std::string& function, const List<Value>& arguments = nullptr,
                     bool ignoreStops = false, const List<std::string>& exclusions = nullptr,
                     const List<Value>& ignored = nullptr);
    std::string callOnLuas(const std::string& function, const List<Value>& arguments = nullptr,
                           bool ignoreStops = false, const List<std::string>& exclusions = nullptr,
                           const List<Value>& ignored = nullptr);
    std::string callOnHScript(const std::string& function, const List<Value>& arguments = nullptr,
                              bool ignoreStops = false, const List<std::string>& exclusions = nullptr,
                              const List<Value>& ignored = nullptr);

    // Set a variable in all scripts but the excluded ones.
    void set(const std::string& variable, const Value& value, const List<std::string>& exclusions = nullptr);
    void setOnLuas(const std::string& variable, const Value& value,
                   const List<std::string>& exclusions = nullptr);
    void setOnHScript(const std::string& variable, const Value& value,
                      const List<std::string>& exclusions = nullptr);

    // Start the script with this file name, from a mod or from the game. Return false if there is no such
    // script, or if it is already running.
    bool startLuasNamed(const std::string& file);
    bool startHScriptsNamed(const std::string& file);
    void startCharacterScripts(const std::string& character);
    void startAllIn(const std::string& folder);
    void initHScript(const std::string& path);
    // Whether a thousand scripts are running. Don't start another one then, because the scripts are probably
    // starting each other in an endless loop.
    bool isFull() const;
    void stop();

    // Prints a message in the terminal and on the screen, above older messages.
    void print(const std::string& text, int color);
    // Prints an error. The same error may happen in every frame, so the terminal shows it only once. With
    // `isOnScreen`, the screen also shows it, in a single line that stays as long as the error goes on.
    void printError(const std::string& text, int color, bool isOnScreen = true);
    Ref<FlxTypedGroup> luaDebugGroup;

    // Reads the sources of a shader into `runtimeShaders`. False if there are none, or if shaders are off.
    bool initLuaShader(const std::string& name, int version = 120);
    Ref<FlxRuntimeShader> createRuntimeShader(const std::string& name);
    Map runtimeShaders; // fragment and vertex source by name

private:
    void show(const std::string& text, int color);

    std::unordered_set<std::string> errors_; // the errors that the terminal has shown
    struct Broadcast;
    int broadcasts_ = 0; // how many calls to all scripts are running, one inside the other
};
