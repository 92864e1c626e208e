// The scripts of a song, in both languages. They know its members as those of the gameplay screen, which
// it is a part of.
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
    static Ref<SongScripts> instance; // while a song is played

    // In the order in which they started; null once the song has been left.
    List<Ref<TambloLua>> luaArray;
    List<Ref<HScript>> hscriptArray;

    // A call answers `HookAnswer::Continue` unless a script has another answer; the values in `ignored` are
    // none.
    std::string call(const std::string& function, const List<Value>& arguments = nullptr,
                     bool ignoreStops = false, const List<std::string>& exclusions = nullptr,
                     const List<Value>& ignored = nullptr);
    std::string callOnLuas(const std::string& function, const List<Value>& arguments = nullptr,
                           bool ignoreStops = false, const List<std::string>& exclusions = nullptr,
                           const List<Value>& ignored = nullptr);
    std::string callOnHScript(const std::string& function, const List<Value>& arguments = nullptr,
                              bool ignoreStops = false, const List<std::string>& exclusions = nullptr,
                              const List<Value>& ignored = nullptr);

    // Variables of all scripts but the excluded ones.
    void set(const std::string& variable, const Value& value, const List<std::string>& exclusions = nullptr);
    void setOnLuas(const std::string& variable, const Value& value,
                   const List<std::string>& exclusions = nullptr);
    void setOnHScript(const std::string& variable, const Value& value,
                      const List<std::string>& exclusions = nullptr);

    // A file of the mods or the game. False when there is none, or when it runs already.
    bool startLuasNamed(const std::string& file);
    bool startHScriptsNamed(const std::string& file);
    void startCharacterScripts(const std::string& character);
    void startAllIn(const std::string& folder);
    void initHScript(const std::string& path);
    // So many run that they must have started each other without end.
    bool isFull() const;
    void stop();

    // A message on the screen, above older ones, and in the terminal.
    void print(const std::string& text, int color);
    // The same for an error, which a hook may bring in every frame: once in the terminal, and in one line on
    // the screen, if at all, for as long as it goes on.
    void printError(const std::string& text, int color, bool isOnScreen = true);
    Ref<FlxTypedGroup> luaDebugGroup;

    // The sources of a shader are read once.
    bool initLuaShader(const std::string& name, int version = 120);
    Ref<FlxRuntimeShader> createRuntimeShader(const std::string& name);
    Map runtimeShaders; // fragment and vertex source by name

private:
    void show(const std::string& text, int color);

    std::unordered_set<std::string> errors_; // those that the terminal has
    struct Broadcast;
    int broadcasts_ = 0; // under way, one within the other
};
