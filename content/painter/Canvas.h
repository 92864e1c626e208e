#pragma once

#include <cairo.h>

struct lua_State;

// Gives drawing programs `canvas(width, height)`, a clear picture with the methods listed in Canvas.cpp.
void registerCanvas(lua_State* L);

// The canvas at a place of the stack; a Lua error if there is something else.
cairo_t* toCanvas(lua_State* L, int index);
