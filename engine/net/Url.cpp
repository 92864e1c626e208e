#include "net/Url.h"

#include "core/Error.h"

#include <algorithm>
#include <charconv>

namespace {
char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }
bool isAlphanumeric(char c) { return (lower(c) >= 'a' && lower(c) <= 'z') || (c >= '0' && c <= '9'); }

void appendEscaped(std::string& text, char c) {
    constexpr char digits[] = "0123456789ABCDEF";
    const auto byte = static_cast<unsigned char>(c);
    text += {'%', digits[byte >> 4], digits[byte & 15]};
}

// What must not stand in a request line is escaped, all else is as it was given.
std::string sendable(std::string_view target) {
    std::string result;
    for (char c : target.substr(0, target.find('#')))
        if (c <= ' ' || c == 127)
            appendEscaped(result, c);
        else
            result += c;
    if (result.empty() || result[0] != '/') result.insert(0, 1, '/');
    return result;
}
}

std::string urlEncode(std::string_view text) {
    std::string result;
    for (char c : text)
        if (isAlphanumeric(c) || c == '-' || c == '_' || c == '.' || c == '~')
            result += c;
        else
            appendEscaped(result, c);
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

Url Url::parse(std::string_view address) {
    const std::string scheme = schemeOf(address);
    const std::string whole(address);
    if ((scheme != "http" && scheme != "https") || address.substr(scheme.size(), 3) != "://")
        throw Error("Not an http or https address: \"" + whole + "\"");
    address.remove_prefix(scheme.size() + 3);

    Url url;
    url.secure = scheme == "https";
    url.port = url.secure ? 443 : 80;
    const std::size_t end = std::min(address.find_first_of("/?#"), address.size());
    url.target = sendable(address.substr(end));
    std::string_view server = address.substr(0, end);
    if (const std::size_t user = server.rfind('@'); user != std::string_view::npos)
        server.remove_prefix(user + 1);
    std::string_view port;
    const std::size_t bracket = server.starts_with('[') ? server.find(']') : 0;
    if (const std::size_t colon = server.find(':', std::min(bracket, server.size()));
        colon != std::string_view::npos) {
        port = server.substr(colon + 1);
        server = server.substr(0, colon);
    }
    if (server.starts_with('[') && server.ends_with(']')) server = server.substr(1, server.size() - 2);
    url.host = server;
    std::transform(url.host.begin(), url.host.end(), url.host.begin(), lower);
    if (!port.empty()) {
        const auto [last, error] = std::from_chars(port.data(), port.data() + port.size(), url.port);
        if (error != std::errc() || last != port.data() + port.size() || url.port < 1 || url.port > 65535)
            url.host.clear();
    }
    const bool valid = std::all_of(url.host.begin(), url.host.end(), [](char c) {
        return isAlphanumeric(c) || c == '.' || c == '-' || c == '_' || c == ':';
    });
    if (url.host.empty() || !valid) throw Error("No valid server in \"" + whole + "\"");
    return url;
}

std::string Url::authority() const {
    std::string text = host.find(':') == std::string::npos ? host : "[" + host + "]";
    if (port != (secure ? 443 : 80)) text += ":" + std::to_string(port);
    return text;
}

Url Url::resolve(std::string_view location) const {
    if (location.starts_with("//")) return parse((secure ? "https:" : "http:") + std::string(location));
    if (location.substr(0, location.find_first_of("/?#")).find(':') != std::string_view::npos)
        return parse(location);
    Url url = *this;
    const std::string path = target.substr(0, target.find('?'));
    if (location.starts_with('/'))
        url.target = sendable(location);
    else if (location.starts_with('?'))
        url.target = sendable(path + std::string(location));
    else
        url.target = sendable(path.substr(0, path.rfind('/') + 1) + std::string(location));
    return url;
}
