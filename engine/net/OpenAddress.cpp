#include "net/OpenAddress.h"

#include "core/Log.h"
#include "core/Process.h"
#include "net/Url.h"

#include <thread>

void openAddress(const std::string& address) {
    const std::string scheme = schemeOf(address);
    if (scheme != "http" && scheme != "https" && scheme != "mailto")
        return traceWarning("Not opened, since only web and mail addresses are: " + address);
    // The browser may take its time to start. In a session of its own it outlasts the game's terminal.
    std::thread([address] {
        if (run("setsid", {"xdg-open", address}) == 127)
            traceWarning("Can't open " + address + ": install the package xdg-utils");
    }).detach();
}
