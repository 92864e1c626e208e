#include "std/StringTools.h"

#include "core/Numbers.h"
#include "core/Unicode.h"
#include "core/core.h"
#include "net/Url.h"

#include <algorithm>
#include <charconv>

namespace {
// Repeats `by` until the text and this padding together have at least the given length.
std::string padding(const std::string& text, const std::string& by, int length) {
    std::string padding;
    const std::int64_t step = std::int64_t(codePointCount(by));
    for (std::int64_t now = std::int64_t(codePointCount(text)); step > 0 && now < length; now += step)
        padding += by;
    return padding;
}
}

const Class& StringTools::classTable() {
    static const Class& table = define<StringTools>("StringTools")
                                    .staticMethod("trim", &trim)
                                    .staticMethod("ltrim", &ltrim)
                                    .staticMethod("rtrim", &rtrim)
                                    .staticMethod("startsWith", &startsWith)
                                    .staticMethod("endsWith", &endsWith)
                                    .staticMethod("contains", &contains)
                                    .staticMethod("replace", &replace)
                                    .staticMethod("lpad", &lpad)
                                    .staticMethod("rpad", &rpad)
                                    .staticMethod("hex", &hex)
                                    .staticMethod("isSpace", &isSpace)
                                    .staticMethod("urlEncode", &urlEncode)
                                    .staticMethod("urlDecode", &urlDecode)
                                    .staticMethod("htmlEscape", &htmlEscape)
                                    .staticMethod("fastCodeAt", &fastCodeAt);
    return table;
}

std::string StringTools::ltrim(const std::string& text) {
    return std::string(std::ranges::find_if_not(text, isBlank), text.end());
}

std::string StringTools::rtrim(const std::string& text) {
    std::size_t end = text.size();
    while (end > 0 && isBlank(text[end - 1])) --end;
    return text.substr(0, end);
}

std::string StringTools::replace(const std::string& text, const std::string& part, const std::string& by) {
    std::string replaced;
    std::size_t start = 0;
    if (part.empty()) {
        while (start < text.size()) {
            const std::size_t bytes = firstCodePoint(std::string_view(text).substr(start)).bytes;
            if (start > 0) replaced += by;
            replaced.append(text, start, bytes);
            start += bytes;
        }
        return replaced;
    }
    for (std::size_t end; (end = text.find(part, start)) != text.npos; start = end + part.size()) {
        replaced.append(text, start, end - start);
        replaced += by;
    }
    return replaced.append(text, start);
}

std::string StringTools::lpad(const std::string& text, const std::string& by, int length) {
    return padding(text, by, length) + text;
}

std::string StringTools::rpad(const std::string& text, const std::string& by, int length) {
    return text + padding(text, by, length);
}

std::string StringTools::hex(int number, int digits) {
    char buffer[8];
    const char* const end = std::to_chars(buffer, buffer + sizeof buffer, unsigned(number), 16).ptr;
    return lpad(upperCase(std::string_view(buffer, end - buffer)), "0", digits);
}

bool StringTools::isSpace(const std::string& text, int position) {
    const int code = fastCodeAt(text, position);
    return code >= 0 && code < 128 && isBlank(char(code));
}

std::string StringTools::urlEncode(const std::string& text) { return ::urlEncode(text); }

std::string StringTools::urlDecode(const std::string& text) {
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        unsigned code = 0;
        const char* const digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2) {
            decoded += char(code);
            i += 2;
        } else {
            decoded += text[i] == '+' ? ' ' : text[i];
        }
    }
    return validUtf8(std::move(decoded));
}

std::string StringTools::htmlEscape(const std::string& text, bool quotes) {
    std::string escaped;
    for (const char c : text) {
        if (c == '&')
            escaped += "&amp;";
        else if (c == '<')
            escaped += "&lt;";
        else if (c == '>')
            escaped += "&gt;";
        else if (c == '"' && quotes)
            escaped += "&quot;";
        else if (c == '\'' && quotes)
            escaped += "&#039;";
        else
            escaped += c;
    }
    return escaped;
}

int StringTools::fastCodeAt(const std::string& text, int position) {
    if (position < 0) return -1;
    const std::string_view rest = std::string_view(text).substr(codePointOffset(text, position));
    return rest.empty() ? -1 : int(firstCodePoint(rest).code);
}
