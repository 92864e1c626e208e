#include "core/Numbers.h"

#include <charconv>
#include <cmath>
#include <cstdint>
#include <limits>

namespace {
std::string_view skipBlanks(std::string_view text) {
    while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
    return text;
}
}

std::string numberText(double number) {
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
    if (number == 0) return "0";
    char buffer[32];
    auto result = std::to_chars(buffer, buffer + sizeof buffer, number, std::chars_format::general, 15);
    return std::string(buffer, result.ptr);
}

std::optional<int> parseInt(std::string_view text) {
    text = skipBlanks(text);
    const bool negative = text.starts_with('-');
    if (negative || text.starts_with('+')) text.remove_prefix(1);
    int base = 10;
    if (text.size() > 2 && text[0] == '0' && (text[1] == 'x' || text[1] == 'X')) {
        base = 16;
        text.remove_prefix(2);
    }
    std::uint64_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
    if (end == text.data()) return std::nullopt;
    constexpr std::uint64_t most = std::numeric_limits<int>::max();
    if (base == 16 && error == std::errc() && number <= 0xFFFFFFFFu)
        return negative ? int(-std::uint32_t(number)) : int(std::uint32_t(number));
    if (error != std::errc() || number > most) return negative ? std::numeric_limits<int>::min() : int(most);
    return negative ? -int(number) : int(number);
}

double parseFloat(std::string_view text) {
    text = skipBlanks(text);
    const bool negative = text.starts_with('-');
    if (negative || text.starts_with('+')) text.remove_prefix(1);
    if (text.empty() || !(text[0] == '.' || (text[0] >= '0' && text[0] <= '9')))
        return std::numeric_limits<double>::quiet_NaN();
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (end == text.data()) return std::numeric_limits<double>::quiet_NaN();
    if (error == std::errc::result_out_of_range) {
        // The number is too large or too close to 0 for a double. The sign of the exponent tells which.
        const std::string_view used(text.data(), end - text.data());
        const std::size_t exponent = used.find_first_of("eE");
        const bool tiny = exponent != used.npos ? used[exponent + 1] == '-'
                                                : used.starts_with("0") || used.starts_with(".");
        number = tiny ? 0 : std::numeric_limits<double>::infinity();
    }
    return negative ? -number : number;
}

int wrapToInt(double number) {
    if (!(std::fabs(number) < 9223372036854775808.0)) return 0;
    return int(std::uint32_t(std::int64_t(number)));
}
