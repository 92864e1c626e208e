// What `catch (e)` holds in a script when something else than an exception was thrown.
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
    Value value; // `throw` hands it on
};
