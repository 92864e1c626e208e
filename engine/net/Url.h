// The parts of an http or https address.
#pragma once

#include <string>
#include <string_view>

struct Url {
    bool secure = false;
    std::string host; // without brackets
    int port = 80;
    std::string target; // path and query, ready to be sent

    // Throws on anything but http and https.
    static Url parse(std::string_view address);
    // Where a redirection leads to, seen from this address.
    Url resolve(std::string_view location) const;
    // Host and port as they stand in an address.
    std::string authority() const;
    bool sameServer(const Url& other) const {
        return secure == other.secure && host == other.host && port == other.port;
    }
};

// For names and values of a query or form.
std::string urlEncode(std::string_view text);
// Scheme of an address in lower case, "" without one.
std::string schemeOf(std::string_view address);
