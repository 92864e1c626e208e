// An interpreter whose scripts can read the properties of a screen by their bare names.
#pragma once

#include "hscript/Interp.h"

class CustomInterp final : public Interp {
public:
    static const Class& classTable();
    Value resolve(const std::string& name) override;
    const Value* owner() const override { return parentInstance.isNull() ? nullptr : &parentInstance; }

    Value parentInstance; // null where it has no such property, too

protected:
    void end() override;
};
