#pragma once

#include <string>

// Where to save what began as a template: in the chosen mod, under a name that the game has nowhere. Another
// name would take somebody's place in every song.
std::string newFile(const std::string& folder);
