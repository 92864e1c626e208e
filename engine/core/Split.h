// Texts cut at separators.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// The parts between them, empty ones included; an empty text is one empty part.
std::vector<std::string> split(std::string_view text, std::string_view separator);
