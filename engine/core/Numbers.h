// Converts numbers to text and back, independently of the locale.
#pragma once

#include <optional>
#include <string>
#include <string_view>

std::string numberText(double number);
// Reads leading whitespace, a sign, and digits or 0x with hexadecimal digits; ignores the rest. Hexadecimal
// numbers may use all 32 bits: 0xFFFFFFFF is -1. Other numbers out of range become the largest or smallest
// Int. Returns nullopt if there are no digits.
std::optional<int> parseInt(std::string_view text);
// Reads the longest decimal number at the start of the text. NaN when there is none.
double parseFloat(std::string_view text);
// Truncates toward zero and wraps to 32 bits. 0 for NaN and for numbers beyond 64 bits.
int wrapToInt(double number);
// Whether the character is whitespace, which trimming removes: codes 9 to 13 and 32.
inline bool isBlank(char c) { return c == ' ' || (c >= 9 && c <= 13); }
