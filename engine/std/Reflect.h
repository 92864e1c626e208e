// Access to members by name, for scripts. `field` and `setField` don't call getters and setters if the value
// is stored.
#pragma once

#include "core/Value.h"

struct Reflect {
    static const Class& classTable();

    static Value field(const Value& object, const std::string& name);
    static void setField(const Value& object, const std::string& name, const Value& value);
    static bool hasField(const Value& object, const std::string& name);
    static int compare(const Value& a, const Value& b);
};
