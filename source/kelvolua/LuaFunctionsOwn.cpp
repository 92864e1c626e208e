// Lua functions that concern the calling script itself.
#include "backend/CoolUtil.h"
#include "core/Log.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/LuaUtils.h"
#include "kelvolua/TambloLua.h"

namespace {
TambloLua& caller() { return *TambloLua::lastCalledScript; }

Value getModSetting(const std::string& key, const std::optional<std::string>& mod) {
    if (const auto& folder = mod ? mod : caller().modFolder) return LuaUtils::getModSetting(key, *folder);
    TambloLua::luaError("getModSetting: Argument #2 is null and script is not inside a packed Mod folder!");
    return {};
}

void debugPrint(const std::string& text, const std::string& color) {
    TambloLua::luaTrace(text, true, false, CoolUtil::colorFromString(color));
}

// Closes the script that has called this. The script keeps running until its current hook returns.
bool closeScript() {
    caller().closed = true;
    trace("Closing script " + caller().scriptName);
    return true;
}
}

void LuaFunctions::addOwn() {
    add("getModSetting", &getModSetting);
    add("debugPrint", &debugPrint, {"WHITE"});
    add("close", &closeScript);
}
