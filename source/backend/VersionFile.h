// The file on the net that tells of a new version: its number in the first line, the address of the archive
// in the second, the archive's SHA-256 in hexadecimal digits in the third.
#pragma once

#include "core/core.h"

struct VersionFile {
    // Where it lies, and a page for those who fetch new versions themselves. Settings of the build that only
    // the program for players knows; without them there is nothing to ask and to open.
    static inline std::string address, page;
    // Comes back on the main thread, within seconds, with the text or with what went wrong.
    static void fetch(Function<void(std::string)> onData, Function<void(std::string)> onError);
    // The first line of a text, if it can be a version: a network's log-in page is none.
    static std::optional<std::string> versionIn(const std::string& text);

    struct Archive {
        std::string address, digest;
    };
    // Throws when the text lacks one of the two, or when others could have written it on its way here.
    static Archive archiveIn(const std::string& text);
};
