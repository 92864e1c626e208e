// The names of keys and gamepad buttons as the options show them.
#pragma once

#include "core/core.h"

class InputFormatter {
public:
    static const Class& classTable();
    static std::string getKeyName(int key);
    // Depends on the model of the first gamepad: "X" on one is "A" on another.
    static std::string getGamepadName(int id);
};
