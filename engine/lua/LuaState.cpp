#include "lua/LuaState.h"

#include "core/Numbers.h"
#include "core/core.h"
#include "lua/LuaFunction.h"

#include <lua.hpp>

#include <algorithm>
#include <array>
#include <cmath>

namespace {
constexpr int deepestCall = 200;        // nested calls between the game and Lua
constexpr int deepestTable = 100;       // also stops at tables that contain themselves
constexpr double longestList = 1000000; // so that one wrong key can't use up the memory
constexpr int largestInt = 255;         // whole numbers from -1 to this become an Int, other numbers a Float

// Restores the size of the Lua stack at the end of a function, also after an exception.
class StackGuard {
public:
    explicit StackGuard(lua_State* lua) : lua_(lua), top_(lua_gettop(lua)) {}
    ~StackGuard() { lua_settop(lua_, top_); }

private:
    lua_State* lua_;
    int top_;
};

void reserveStack(lua_State* lua, std::size_t slots) {
    if (!lua_checkstack(lua, int(slots))) throw Error("stack overflow");
}

void pushText(lua_State* lua, std::string_view text) { lua_pushlstring(lua, text.data(), text.size()); }

std::string_view textAt(lua_State* lua, int index) {
    std::size_t length = 0;
    const char* text = lua_tolstring(lua, index, &length);
    return {text ? text : "", length};
}

void checkDepth(int depth) {
    if (depth > deepestTable) throw Error("table nested too deeply");
}
}

const Class& LuaState::classTable() {
    static const Class& table = define<LuaState, Object>("lua.LuaState");
    return table;
}

LuaState::LuaState() : main_(luaL_newstate()), running_(main_) {
    if (!main_) throw Error("not enough memory for a Lua state");
    luaL_openlibs(main_);
    // LuaJIT compiles code to machine code when it has run as often as `hotloop` and `hotexit` say. That pays
    // off for loops, but less for functions that run once per frame and take different branches, so these
    // limits are higher than the defaults. `hotLoop` differs between scripts, so that scripts that start
    // together aren't compiled in the same frame.
    static unsigned count = 0;
    const int hotLoop = 1000 + 30 * int(count++ % 32);
    luaL_dostring(main_, ("jit.opt.start('hotexit=200', 'hotloop=" + std::to_string(hotLoop) + "')").c_str());
}

LuaState::~LuaState() { close(); }

void LuaState::close() {
    if (!main_) return;
    // lua_close() runs finalizers, which may call the game. `main_` is already null then, so that the script
    // counts as closed.
    lua_State* lua = std::exchange(main_, nullptr);
    lua_close(lua);
    running_ = nullptr;
}

LuaResult LuaState::run(std::string_view code, const std::string& chunkName) {
    if (!main_) return {};
    StackGuard guard(running_);
    reserveStack(running_, 1);
    if (const int error = luaL_loadbuffer(running_, code.data(), code.size(), chunkName.c_str()))
        return {LuaResult::Failed, error, textAt(running_, -1)};
    return callPushed(running_, {});
}

LuaResult LuaState::call(std::string_view function, Arguments arguments) {
    if (!main_) return {};
    StackGuard guard(running_);
    reserveStack(running_, 1);
    pushText(running_, function);
    lua_rawget(running_, LUA_GLOBALSINDEX);
    switch (const int type = lua_type(running_, -1)) {
    case LUA_TFUNCTION: return callPushed(running_, arguments);
    case LUA_TNIL: return {};
    default: return {LuaResult::NoFunction, type, {}};
    }
}

LuaResult LuaState::call(const LuaFunction& function, Arguments arguments) {
    if (!main_) return {};
    StackGuard guard(running_);
    reserveStack(running_, 1);
    lua_rawgeti(running_, LUA_REGISTRYINDEX, function.reference());
    return callPushed(running_, arguments);
}

// Calls the function on top of the stack.
LuaResult LuaState::callPushed(lua_State* lua, Arguments arguments) {
    try {
        if (depth_ >= deepestCall) throw Error("stack overflow");
        reserveStack(lua, arguments.size() + 1);
        for (const Value& argument : arguments) push(lua, argument);
        ++depth_;
        const int error = lua_pcall(lua, int(arguments.size()), 1, 0);
        --depth_;
        if (error) return {LuaResult::Failed, error, textAt(lua, -1)};
        return {LuaResult::Done, 0, read(lua, -1)};
    } catch (const std::exception& error) { // such as a value that can't be converted
        return {LuaResult::Failed, LUA_ERRRUN, error.what()};
    }
}

Value LuaState::callBack(const LuaFunction& function, Arguments arguments) {
    LuaResult result = call(function, arguments);
    if (result.status == LuaResult::Failed) throw Error(result.value.toText());
    return std::move(result.value);
}

Value LuaState::get(std::string_view global) {
    if (!main_) return {};
    StackGuard guard(running_);
    reserveStack(running_, 1);
    pushText(running_, global);
    lua_rawget(running_, LUA_GLOBALSINDEX);
    return read(running_, -1);
}

void LuaState::set(std::string_view global, const Value& value) {
    if (!main_) return;
    StackGuard guard(running_);
    reserveStack(running_, 2);
    pushText(running_, global);
    push(running_, value);
    lua_rawset(running_, LUA_GLOBALSINDEX);
}

void LuaState::addFunction(std::string_view name) {
    if (!main_) return;
    StackGuard guard(running_);
    reserveStack(running_, 4);
    pushText(running_, name);
    lua_pushlightuserdata(running_, this);
    lua_pushvalue(running_, -2);
    lua_pushcclosure(running_, calledFromLua, 2);
    lua_rawset(running_, LUA_GLOBALSINDEX);
}

std::string LuaState::where() const {
    lua_Debug caller;
    if (!main_ || !lua_getstack(running_, 1, &caller) || !lua_getinfo(running_, "Sl", &caller)) return "";
    if (caller.currentline < 0) return "";
    const bool isNamed = *caller.source == '@' || *caller.source == '=';
    return (isNamed ? caller.source + 1 : caller.short_src) + (":" + std::to_string(caller.currentline));
}

// lua_error() jumps out of this function without calling destructors, so all objects are in answerLua().
int LuaState::calledFromLua(lua_State* lua) {
    auto* state = static_cast<LuaState*>(lua_touserdata(lua, lua_upvalueindex(1)));
    const int results = state->answerLua(lua);
    return results >= 0 ? results : lua_error(lua);
}

// Returns the number of results on the Lua stack, or -1 if the text of an error is there.
int LuaState::answerLua(lua_State* lua) {
    struct Caller {
        lua_State*& running;
        lua_State* before;
        ~Caller() { running = before; }
    } caller{running_, std::exchange(running_, lua)};
    const int count = lua_gettop(lua);
    try {
        std::array<Value, 8> few;
        std::vector<Value> many;
        if (std::size_t(count) > few.size()) many.resize(count);
        Value* arguments = many.empty() ? few.data() : many.data();
        for (int i = 0; i < count; ++i) arguments[i] = read(lua, i + 1);
        const Value answer = callGame(textAt(lua, lua_upvalueindex(2)), {arguments, std::size_t(count)});
        reserveStack(lua, 1);
        push(lua, answer);
        return 1;
    } catch (const std::exception& error) {
        const std::string text = explain(error);
        lua_settop(lua, 0);
        pushText(lua, text);
        return -1;
    }
}

// Pushes one value. The caller has already reserved its place on the stack.
void LuaState::push(lua_State* lua, const Value& value, int depth) {
    const auto room = [&] {
        checkDepth(depth);
        reserveStack(lua, 3);
    };
    const auto pushTable = [&](const auto& table) {
        room();
        lua_createtable(lua, 0, int(table.size()));
        for (const auto& entry : table.entries()) {
            if (!entry.present) continue;
            if constexpr (std::is_same_v<std::decay_t<decltype(entry.key)>, std::string>)
                pushText(lua, entry.key);
            else
                pushText(lua, entry.key.toText());
            push(lua, entry.value, depth + 1);
            lua_rawset(lua, -3);
        }
    };
    const auto hasNumberKeys = [](const MapData& map) {
        return std::ranges::any_of(map.table.entries(),
                                   [](const auto& entry) { return entry.present && entry.key.isNumber(); });
    };

    switch (value.kind()) {
    case Value::Kind::Null: return lua_pushnil(lua);
    case Value::Kind::Bool: return lua_pushboolean(lua, value.asBool());
    case Value::Kind::Int: return lua_pushinteger(lua, value.asInt());
    case Value::Kind::Float: return lua_pushnumber(lua, value.asFloat());
    case Value::Kind::Text: return pushText(lua, value.asText());
    case Value::Kind::List: {
        const auto& list = static_cast<const ListBase&>(*value.held());
        room();
        lua_createtable(lua, int(list.length()), 0);
        for (std::size_t i = 0; i < list.length(); ++i) {
            push(lua, list.valueAt(i), depth + 1);
            lua_rawseti(lua, -2, int(i) + 1);
        }
        return;
    }
    case Value::Kind::Record: return pushTable(static_cast<const RecordData*>(value.held())->table);
    case Value::Kind::Map: {
        const auto& map = static_cast<const MapData&>(*value.held());
        if (!hasNumberKeys(map)) return pushTable(map.table);
        break;
    }
    default: break;
    }
    checkDepth(depth);
    push(lua, luaForm(value), depth + 1);
}

Value LuaState::read(lua_State* lua, int index, int depth) {
    switch (lua_type(lua, index)) {
    case LUA_TBOOLEAN: return lua_toboolean(lua, index) != 0;
    case LUA_TNUMBER: {
        const double number = lua_tonumber(lua, index);
        if (number >= -1 && number <= largestInt && number == std::floor(number)) return int(number);
        return number;
    }
    case LUA_TSTRING: return textAt(lua, index);
    case LUA_TTABLE: return readTable(lua, index, depth);
    case LUA_TFUNCTION: return readFunction(lua, index);
    default: return {};
    }
}

// Returns a list if all keys are whole numbers from 1 on, else a record. An empty table becomes a record,
// too.
Value LuaState::readTable(lua_State* lua, int index, int depth) {
    checkDepth(depth);
    reserveStack(lua, 3);
    if (index < 0) index += lua_gettop(lua) + 1;

    double length = 0;
    bool isList = true;
    for (lua_pushnil(lua); lua_next(lua, index); lua_pop(lua, 1)) {
        const double key = lua_type(lua, -2) == LUA_TNUMBER ? lua_tonumber(lua, -2) : 0;
        isList = isList && key >= 1 && key == std::floor(key);
        length = std::max(length, key);
    }

    if (isList && length > 0) {
        if (length > longestList) throw Error("index " + numberText(length) + " lies far outside the list");
        const List<Value> list;
        list.resize(std::size_t(length));
        for (lua_pushnil(lua); lua_next(lua, index); lua_pop(lua, 1))
            list.set(std::size_t(lua_tonumber(lua, -2)) - 1, read(lua, -1, depth + 1));
        return list;
    }

    // Sort the fields, because Lua iterates over a table in an order that changes from run to run.
    std::vector<std::pair<std::string, Value>> fields;
    for (lua_pushnil(lua); lua_next(lua, index); lua_pop(lua, 1)) {
        const int type = lua_type(lua, -2);
        if (type == LUA_TSTRING)
            fields.emplace_back(textAt(lua, -2), read(lua, -1, depth + 1));
        else if (type == LUA_TNUMBER)
            fields.emplace_back(numberText(lua_tonumber(lua, -2)), read(lua, -1, depth + 1));
    }
    std::ranges::stable_sort(fields, {}, &std::pair<std::string, Value>::first);
    Record record;
    for (auto& [name, value] : fields) record.set(name, std::move(value));
    return record;
}

Value LuaState::readFunction(lua_State* lua, int index) {
    if (!main_) return {}; // called by a finalizer during close()
    reserveStack(lua, 1);
    lua_pushvalue(lua, index);
    return Value(new LuaFunction(*this, luaL_ref(lua, LUA_REGISTRYINDEX)));
}

void LuaState::releaseFunction(int reference) {
    if (main_) luaL_unref(main_, LUA_REGISTRYINDEX, reference);
}

bool LuaState::isSame(int oneFunction, int otherFunction) const {
    if (!main_) return oneFunction == otherFunction;
    StackGuard guard(running_);
    reserveStack(running_, 2);
    lua_rawgeti(running_, LUA_REGISTRYINDEX, oneFunction);
    lua_rawgeti(running_, LUA_REGISTRYINDEX, otherFunction);
    return lua_rawequal(running_, -1, -2);
}
