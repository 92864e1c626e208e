#pragma once

#include <cairo.h>

struct lua_State;

// Gives drawing programs `canvas(width, height)`, a transparent picture with the methods listed in
// Canvas.cpp.
void registerCanvas(lua_State* L);

// The canvas at this index of the Lua stack. Raises a Lua error if the value there isn't a canvas.
cairo_t* toCanvas(lua_State* L, int index);
