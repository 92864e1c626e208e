// The parts of an http or https address.
#pragma once

#include <string>
#include <string_view>

struct Url {
    std::string address; // the whole, ready to be sent
    bool secure = false;
    std::string host;

    // Throws on anything but http and https.
    static Url parse(const std::string& address);
    bool isThisMachine() const { return host == "localhost" || host == "127.0.0.1" || host == "[::1]"; }
};

// For names and values of a query or form.
std::string urlEncode(std::string_view text);
// Scheme of an address in lower case, "" without one.
std::string schemeOf(std::string_view address);
