// Starts the library that decodes films, so that the first film begins at once.
#pragma once

#include "core/core.h"

struct Handle {
    static const Class& classTable();
    // Options for the library as a whole. Harmless when repeated.
    static void init(const List<std::string>& options = nullptr);
};
