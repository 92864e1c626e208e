// The result of calling a script function by name.
#pragma once

#include "core/core.h"

class IrisCall final : public Object {
public:
    static const Class& classTable();
    IrisCall() { setFreedAtOnce(); }
    void init(std::string name, Value function, Value result) {
        funName = std::move(name);
        signature = std::move(function);
        returnValue = std::move(result);
    }

    std::string funName;
    Value signature; // the function itself
    Value returnValue;
};
