// The way to screens that the caller's folder doesn't know.
#pragma once

#include "core/core.h"

struct Screens {
    // By the class's full name. Throws when there is none.
    static const Class& find(const std::string& name);
    static void switchTo(const std::string& name, std::span<const Value> arguments = {});
};
