// One Lua program with all standard libraries: runs chunks, calls their functions and lets them call the
// game's. Whoever uses it derives from it and answers in callGame().
#pragma once

#include "core/Value.h"

#include <span>
#include <string>
#include <string_view>

class LuaFunction;
struct lua_State;

// What became of a call. Missing functions and failing scripts are everyday matters, so nothing is thrown.
struct LuaResult {
    enum Status { Done, Missing, NoFunction, Failed };
    Status status = Missing;
    // NoFunction: Lua's code for the type of what was found; Failed: its code for the kind of error.
    int code = 0;
    // The answer; after a failure the error's text, empty when the script raised something else.
    Value value;
};

class LuaState : public Object {
public:
    using Arguments = std::span<const Value>;

    static const Class& classTable();
    LuaState();
    ~LuaState() override;
    // Not while isRunning(). Afterwards no function is found, and globals are null.
    void close();
    bool isOpen() const { return main_; }
    // Whether any of its code is on the stack.
    bool isRunning() const { return depth_ > 0; }

    // `chunkName` is "@" and the file's path, or "=" and a title.
    LuaResult run(std::string_view code, const std::string& chunkName);
    LuaResult call(std::string_view function, Arguments arguments = {});
    LuaResult call(const LuaFunction& function, Arguments arguments = {});

    // Globals, past any metatable that the script has set on them.
    Value get(std::string_view global);
    void set(std::string_view global, const Value& value);
    // Makes a global function whose calls go to callGame(), under this name.
    void addFunction(std::string_view name);

    // "path:line" of the Lua code that is calling the game, empty when none is.
    std::string where() const;

protected:
    // What it throws becomes a Lua error.
    virtual Value callGame(std::string_view /*name*/, Arguments /*arguments*/) { return {}; }
    // The text of that Lua error, also when a value can't cross.
    virtual std::string explain(const std::exception& error) const { return error.what(); }
    // The game calls a function that the script gave it as a value. What fails is thrown.
    virtual Value callBack(const LuaFunction& function, Arguments arguments);
    // What stands in Lua for a function, an enumeration value or an object.
    virtual Value luaForm(const Value& /*value*/) { return {}; }

    const Class& partClass() const override { return classTable(); }

private:
    friend class LuaFunction;
    static int enterGame(lua_State* lua);
    int answerGame(lua_State* lua);
    LuaResult callPushed(lua_State* lua, Arguments arguments);
    void push(lua_State* lua, const Value& value, int depth = 0);
    Value read(lua_State* lua, int index, int depth = 0);
    Value readTable(lua_State* lua, int index, int depth);
    Value readFunction(lua_State* lua, int index);
    void releaseFunction(int reference);
    bool isSame(int oneFunction, int otherFunction) const;

    lua_State* main_;
    lua_State* running_; // the main thread, or the coroutine that is calling the game
    int depth_ = 0;
};
