// The names of keys and gamepad buttons as the options show them.
#pragma once

#include "core/core.h"

class InputFormatter {
public:
    static const Class& classTable();
    static std::string getKeyName(int key);
    // As the first gamepad labels its buttons.
    static std::string getGamepadName(int id);
};
