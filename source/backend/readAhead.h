// Reads pictures and sounds in the background, so that the screen that uses them doesn't have to wait.
#pragma once

#include "backend/Paths.h"

#include <functional>

// Called on the main thread when it is known whether the asset exists and can be read. This may happen before
// readImageAhead() or readSoundAhead() returns.
using AssetAnswer = std::function<void(bool isThere)>;

// Reads the picture "images/" + key + ".png".
void readImageAhead(const std::string& key, const AssetAnswer& done = nullptr);
void readSoundAhead(const std::string& key, const Paths::Folder& parentFolder = {},
                    const AssetAnswer& done = nullptr);
