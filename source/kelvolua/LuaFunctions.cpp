#include "kelvolua/LuaFunctions.h"

#include "backend/LuaCallbacks.h"
#include "core/Numbers.h"

void LuaFunctions::addCallable(const char* name, Callable* function) {
    LuaCallbacks::all.set(name, Value(function));
}

bool LuaFunctions::hasNumber(const std::string& text) {
    return parseInt(text) || !std::isnan(parseFloat(text));
}

void LuaFunctions::addAll() {
    // Families, in the order in which they replace each other's functions.
}
