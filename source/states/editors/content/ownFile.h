#pragma once

#include <string>

// The file that an editor opens for a key: the chosen mod's own file, even if songs use another mod's
// instead. If the chosen mod has none, the file that songs use.
std::string ownFile(const std::string& key);
