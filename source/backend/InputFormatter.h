// The names of keys and gamepad buttons as the options show them.
#pragma once

#include "core/core.h"

class InputFormatter {
public:
    static const Class& classTable();
    static std::string getKeyName(int key);
    // Returns the label of a button on the first gamepad. The same button is "X" on some models and "A" on
    // others.
    static std::string getGamepadName(int id);
};
