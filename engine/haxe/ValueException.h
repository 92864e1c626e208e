// What `catch (e)` receives in a script when a value was thrown that isn't an exception.
#pragma once

#include "core/core.h"

class ValueException final : public Object {
public:
    static const Class& classTable();
    void init(const Value& thrown);
    std::string toString() const override { return message; }
    std::string details() const { return "Exception: " + message; }
    List<Value> stack() const { return {}; }

    std::string message;
    Value value; // thrown again when a script throws this exception
};
