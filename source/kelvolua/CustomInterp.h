// An interpreter whose scripts can read the members of a screen without naming the screen: `health` instead
// of `game.health`.
#pragma once

#include "hscript/Interp.h"

class CustomInterp final : public Interp {
public:
    static const Class& classTable();
    Value resolve(const std::string& name) override;
    const Value* owner() const override { return parentInstance.isNull() ? nullptr : &parentInstance; }

    Value parentInstance; // the screen; names that it doesn't know read as null

protected:
    void end() override;
};
