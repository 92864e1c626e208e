#pragma once

#include <string>

// Opens an address in the player's browser or mail program. Only opens http, https and mailto addresses.
void openAddress(const std::string& address);
