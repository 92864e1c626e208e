// Reads pictures and sounds beside the game, so that the screen that shows or plays them doesn't have to
// wait.
#pragma once

#include "backend/Paths.h"

#include <functional>

// Learns on the main thread whether there is such an asset; at once when it is known already.
using AssetAnswer = std::function<void(bool isThere)>;

// Below "images/".
void readImageAhead(const std::string& key, const AssetAnswer& done = nullptr);
void readSoundAhead(const std::string& key, const Paths::Folder& parentFolder = {},
                    const AssetAnswer& done = nullptr);
