// The colours as scripts know them: constants that a script can change for all.
#pragma once

class Class;

struct CustomFlxColor {
    static const Class& classTable();
};
