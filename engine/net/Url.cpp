#include "net/Url.h"

#include "core/Error.h"

#include <curl/curl.h>

#include <algorithm>
#include <cstdint>
#include <memory>

namespace {
char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }
bool isAlphanumeric(char c) { return (lower(c) >= 'a' && lower(c) <= 'z') || (c >= '0' && c <= '9'); }
}

std::string urlEncode(std::string_view text) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string result;
    for (char c : text)
        if (isAlphanumeric(c) || c == '-' || c == '_' || c == '.' || c == '~')
            result += c;
        else
            for (const char part : {'%', digits[std::uint8_t(c) >> 4], digits[std::uint8_t(c) & 15]})
                result += part;
    return result;
}

std::string schemeOf(std::string_view address) {
    const std::size_t colon = address.find(':');
    if (colon == std::string_view::npos) return "";
    std::string scheme(address.substr(0, colon));
    std::transform(scheme.begin(), scheme.end(), scheme.begin(), lower);
    const bool valid = std::all_of(scheme.begin(), scheme.end(), [](char c) {
        return isAlphanumeric(c) || c == '+' || c == '-' || c == '.';
    });
    return valid ? scheme : "";
}

Url Url::parse(const std::string& address) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
    // Escapes characters that aren't allowed in a request and leaves the rest as it is.
    const bool isValid =
        parts && curl_url_set(parts.get(), CURLUPART_URL, address.c_str(), CURLU_URLENCODE) == CURLUE_OK;
    const auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(parts.get(), which, &text, 0);
        const std::unique_ptr<char, decltype(&curl_free)> held(text, curl_free);
        return std::string(text ? text : "");
    };
    const std::string scheme = isValid ? part(CURLUPART_SCHEME) : "";
    if (scheme != "http" && scheme != "https")
        throw Error("Not an http or https address: \"" + address + "\"");
    return {part(CURLUPART_URL), scheme == "https", part(CURLUPART_HOST)};
}
