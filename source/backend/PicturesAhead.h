#pragma once

#include "core/core.h"

// Reads pictures below "images/" beside the game, so that the screen that shows them doesn't have to wait.
void readAhead(const List<std::string>& pictures);
