// A Lua state with all standard libraries. It runs code, calls Lua functions, and lets Lua call functions of
// the game. These are implemented by derived classes, in callGame().
#pragma once

#include "core/Value.h"

#include <span>
#include <string>
#include <string_view>

class LuaFunction;
struct lua_State;

// The outcome of a call. Missing functions and errors in scripts are common, so they are returned instead of
// thrown.
struct LuaResult {
    enum Status { Done, Missing, NoFunction, Failed };
    Status status = Missing;
    // For NoFunction, Lua's type number (such as LUA_TTABLE) of the value that has the function's name. For
    // Failed, Lua's error code.
    int code = 0;
    // The result of the call. After a failure, the text of the error, or "" if the script raised an error
    // that isn't a text.
    Value value;
};

class LuaState : public Object {
public:
    using Arguments = std::span<const Value>;

    static const Class& classTable();
    LuaState();
    ~LuaState() override;
    // Must not be called while isRunning(). After close(), calls find no function, and all globals are null.
    void close();
    bool isOpen() const { return main_; }
    // Whether any Lua code of this state is running.
    bool isRunning() const { return depth_ > 0; }

    // `chunkName` is used in error messages: "@" and the file's path, or "=" and a title.
    LuaResult run(std::string_view code, const std::string& chunkName);
    LuaResult call(std::string_view function, Arguments arguments = {});
    LuaResult call(const LuaFunction& function, Arguments arguments = {});

    // Access globals directly, even if the script has set a metatable for them.
    Value get(std::string_view global);
    void set(std::string_view global, const Value& value);
    // Adds a global Lua function, which calls callGame() with its name and arguments.
    void addFunction(std::string_view name);

    // "path:line" of the Lua code that is calling the game. Empty when Lua isn't calling the game.
    std::string where() const;

protected:
    // Called when Lua calls a function of the game. An exception becomes a Lua error.
    virtual Value callGame(std::string_view /*name*/, Arguments /*arguments*/) { return {}; }
    // Returns the text of the Lua error for an exception from callGame(), or for a value that can't be
    // converted.
    virtual std::string explain(const std::exception& error) const { return error.what(); }
    // Called when the game calls a Lua function that it holds as a value. The default throws if the function
    // fails.
    virtual Value callBack(const LuaFunction& function, Arguments arguments);
    // The value that Lua gets in place of a function, an enumeration value, a class, an object, or a map with
    // numbers as keys.
    virtual Value luaForm(const Value& /*value*/) { return {}; }

    const Class& partClass() const override { return classTable(); }

private:
    friend class LuaFunction;
    static int calledFromLua(lua_State* lua);
    int answerLua(lua_State* lua);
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
