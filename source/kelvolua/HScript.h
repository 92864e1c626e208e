// A script in the game's own language: one file of a song, or the code that a Lua script brings along.
#pragma once

#include "hscript/Iris.h"

class TambloLua;

class HScript final : public Iris {
public:
    static const Class& classTable();
    // With a Lua script as parent `file` is code, else the path of a file, unless it holds no "/" or more
    // than one line. The fields of `vars` become variables. An error of the script is thrown once it has been
    // destroyed.
    void init(const Ref<TambloLua>& parent, const std::string& file = "", const Value& vars = {},
              bool manualRun = false);

    std::string filePath;                 // what was given as `file`
    std::optional<std::string> modFolder; // the mod that it belongs to
    Ref<TambloLua> parentLua;
    std::optional<std::string> origin; // its name in messages; null once it is destroyed
    const Value& varsToBring() const { return varsToBring_; }
    Value set_varsToBring(const Value& values);

    // Null when the function fails, or when too many scripts wait for each other.
    Ref<IrisCall> call(const std::string& function, const List<Value>& arguments = nullptr);
    bool tryRunning(bool destroyOnError = true);
    // Null when the script has no such function, which its author is told, or the function fails.
    Ref<IrisCall> executeCode(const std::optional<std::string>& function,
                              const List<Value>& arguments = nullptr);
    void preset() override;
    void destroy() override;

    // Gives a Lua script its own code in this language, once; further code runs in the same place.
    static void initHaxeModule(const Ref<TambloLua>& parent);
    static void initHaxeModuleCode(const Ref<TambloLua>& parent, const std::string& code,
                                   const Value& vars = {});
    // Lists the functions by which Lua scripts use it.
    static void implement();

protected:
    std::size_t linesBefore() const override;

private:
    void bindVariables(const Value& values);
    void bindFunctions();
    void reportOnScreen();

    Value varsToBring_;
    mutable std::optional<std::string> luaFile_; // read when first needed: code may change in every frame
    Record hidden_;                              // what brought variables stand in front of
};
