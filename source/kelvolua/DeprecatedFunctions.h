// Old names of functions, kept for old scripts.
#pragma once

struct DeprecatedFunctions {
    static void addLuaFunctions();
};
