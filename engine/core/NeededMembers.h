// Some members must never be empty: what shows or plays a song, for instance. Whoever writes them by name,
// Lua, an event, a script or Reflect, gets an error for null and for what is of another kind.
#pragma once

#include "core/Class.h"

// Marks such members of a class, once, when its table is made. Spaces stand between their names.
const Class& needing(const std::string& members, const Class& table);
