// A script in the language HScript: a script file of a song, or the code that a Lua script runs with
// runHaxeCode().
#pragma once

#include "hscript/Iris.h"

class TambloLua;

class HScript final : public Iris {
public:
    static const Class& classTable();
    // `file` is a path if it is a single line with a "/" and `parent` is null. Otherwise, it is code. The
    // fields of `vars` become variables of the script. If the script fails, it is destroyed and the error is
    // thrown.
    void init(const Ref<TambloLua>& parent, const std::string& file = "", const Value& vars = {},
              bool manualRun = false);

    std::string filePath;                 // what was given as `file`
    std::optional<std::string> modFolder; // the mod that the script belongs to
    Ref<TambloLua> parentLua;
    std::optional<std::string> origin; // the script's name in messages; null once the script is destroyed
    const Value& varsToBring() const { return varsToBring_; }
    Value set_varsToBring(const Value& values);

    // Returns null if the function fails, or if calls of scripts are nested too deeply.
    Ref<IrisCall> call(const std::string& function, const List<Value>& arguments = nullptr);
    // Runs the script and returns true. Throws if the script fails.
    bool tryRunning(bool destroyOnError = true);
    // Null if the function fails or doesn't exist. A missing function is reported to the script's author.
    Ref<IrisCall> executeCode(const std::optional<std::string>& function,
                              const List<Value>& arguments = nullptr);
    void preset() override;
    void destroy() override;

    // Creates the HScript that belongs to a Lua script, unless it exists already.
    static void initHaxeModule(const Ref<TambloLua>& parent);
    // Runs code in the HScript that belongs to a Lua script, and creates that HScript first if necessary.
    // Code that runs later can use the variables and functions of earlier code.
    static void initHaxeModuleCode(const Ref<TambloLua>& parent, const std::string& code,
                                   const Value& vars = {});
    // Registers the functions by which Lua scripts run HScript code.
    static void addLuaFunctions();

protected:
    std::size_t linesBefore() const override;

private:
    void bindVariables(const Value& values);
    void bindFunctions();
    void reportOnScreen();

    Value varsToBring_;
    // The text of the Lua script's file, cached because the Lua script may run new code in every frame.
    mutable std::optional<std::string> luaFile_;
    Record hidden_; // the values that variables had before `varsToBring` replaced them, by name
};
