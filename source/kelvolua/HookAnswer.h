// What a script's hook can answer to steer the game. Any other answer is a value of the script's own.
#pragma once

#include <string_view>

struct HookAnswer {
    static constexpr std::string_view Continue = "##KELVOLUA_FUNCTIONCONTINUE";
    // Instead of what the game would do now.
    static constexpr std::string_view Stop = "##KELVOLUA_FUNCTIONSTOP";
    // These also end the round of calls: of the Lua scripts, of the others, of all.
    static constexpr std::string_view StopLua = "##KELVOLUA_FUNCTIONSTOPLUA";
    static constexpr std::string_view StopHScript = "##KELVOLUA_FUNCTIONSTOPHSCRIPT";
    static constexpr std::string_view StopAll = "##KELVOLUA_FUNCTIONSTOPALL";
};
