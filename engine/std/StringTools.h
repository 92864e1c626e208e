// Functions for texts. Lengths and positions count code points.
#pragma once

#include <string>
#include <string_view>

class Class;

struct StringTools {
    static const Class& classTable();

    static std::string trim(const std::string& text) { return ltrim(rtrim(text)); }
    static std::string ltrim(const std::string& text);
    static std::string rtrim(const std::string& text);
    static bool startsWith(const std::string& text, const std::string& start) {
        return text.starts_with(start);
    }
    static bool endsWith(const std::string& text, const std::string& end) { return text.ends_with(end); }
    static bool contains(const std::string& text, const std::string& part) {
        return text.find(part) != std::string::npos;
    }
    // Replaces each `part`. If `part` is empty, `by` is put between all characters.
    static std::string replace(const std::string& text, const std::string& part, const std::string& by);
    static std::string lpad(const std::string& text, const std::string& by, int length);
    static std::string rpad(const std::string& text, const std::string& by, int length);
    static std::string hex(int number, int digits = 0);
    static bool isSpace(const std::string& text, int position);
    static std::string urlEncode(const std::string& text);
    static std::string urlDecode(const std::string& text);
    static std::string htmlEscape(const std::string& text, bool quotes = false);
    // The code point at a position, or -1 outside the text.
    static int fastCodeAt(const std::string& text, int position);
};
