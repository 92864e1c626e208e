// Splits texts at separators.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// The parts between the separators, including empty ones. An empty text gives one empty part.
std::vector<std::string> split(std::string_view text, std::string_view separator);
