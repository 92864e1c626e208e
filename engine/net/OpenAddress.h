#pragma once

#include <string>

// Opens an address in the player's browser or mail program. Refuses all but http, https and mailto.
void openAddress(const std::string& address);
