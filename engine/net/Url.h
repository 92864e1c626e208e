// The parts of an http or https address.
#pragma once

#include <string>
#include <string_view>

struct Url {
    std::string address; // the whole address, with special characters escaped
    bool secure = false;
    std::string host;

    // Throws if this isn't an http or https address.
    static Url parse(const std::string& address);
    bool isThisMachine() const { return host == "localhost" || host == "127.0.0.1" || host == "[::1]"; }
};

// Escapes a name or value for a query or form.
std::string urlEncode(std::string_view text);
// The scheme of an address, such as "https", in lower case; "" when there is none.
std::string schemeOf(std::string_view address);
