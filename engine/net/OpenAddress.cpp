#include "net/OpenAddress.h"

#include "core/Log.h"
#include "core/Process.h"
#include "net/Url.h"

void openAddress(const std::string& address) {
    const std::string scheme = schemeOf(address);
    if (scheme != "http" && scheme != "https" && scheme != "mailto")
        return traceWarning("Only web and mail addresses can be opened, not " + address);
    openOnDesktop(address);
}
