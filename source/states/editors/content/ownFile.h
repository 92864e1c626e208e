#pragma once

#include <string>

// What an editor opens for a key: the chosen mod's own file, also where another mod's hides it from songs,
// else the one that songs take.
std::string ownFile(const std::string& key);
