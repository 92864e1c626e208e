// Numbers and their text forms, whatever the locale.
#pragma once

#include <optional>
#include <string>
#include <string_view>

std::string numberText(double number);
// Leading blanks, sign, digits or 0x and hexadecimal digits; the rest is ignored. Saturates.
std::optional<int> parseInt(std::string_view text);
// The longest leading decimal number, else not-a-number.
double parseFloat(std::string_view text);
// Cut toward zero and wrapped to 32 bits; 0 for what is no number or beyond 64 bits.
int wrapToInt(double number);
// Codes 9 to 13 and 32, which trimming removes.
inline bool isBlank(char c) { return c == ' ' || (c >= 9 && c <= 13); }
