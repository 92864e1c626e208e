#pragma once

#include <string>

// Hands an address to the player's browser or mail program. Only http, https and mailto are let through.
void openAddress(const std::string& address);
