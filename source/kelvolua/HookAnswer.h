// Special return values by which a script's hook controls the game.
#pragma once

#include <string_view>

struct HookAnswer {
    static constexpr std::string_view Continue = "##KELVOLUA_FUNCTIONCONTINUE";
    // Keeps the game from doing what the hook announces.
    static constexpr std::string_view Stop = "##KELVOLUA_FUNCTIONSTOP";
    // These skip the hook in the remaining Lua scripts, in the remaining HScripts, or in both. If a Lua
    // script returns one of them, most hooks skip all HScripts: see SongScripts::call().
    static constexpr std::string_view StopLua = "##KELVOLUA_FUNCTIONSTOPLUA";
    static constexpr std::string_view StopHScript = "##KELVOLUA_FUNCTIONSTOPHSCRIPT";
    static constexpr std::string_view StopAll = "##KELVOLUA_FUNCTIONSTOPALL";
};
