#pragma once

#include <string>

// Returns the file that an editor opens for a key. This is the chosen mod's own file, even if songs use
// another mod's file. If the chosen mod has none, it is the file that songs use.
std::string ownFile(const std::string& key);
