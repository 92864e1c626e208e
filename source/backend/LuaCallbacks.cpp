#include "backend/LuaCallbacks.h"

#include "lua/LuaState.h"

Map LuaCallbacks::all;

void LuaCallbacks::add(LuaState& lua, const std::string& name, const Value& function) {
    all.set(name, function);
    lua.addFunction(name);
}
