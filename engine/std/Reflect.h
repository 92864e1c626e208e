// Access to members by name, for scripts. If a property has a stored value, `field` and `setField` use it
// directly, without the getter and setter.
#pragma once

#include "core/Value.h"

struct Reflect {
    static const Class& classTable();

    static Value field(const Value& object, const std::string& name);
    static void setField(const Value& object, const std::string& name, const Value& value);
    static bool hasField(const Value& object, const std::string& name);
    static int compare(const Value& a, const Value& b);
};
