// The class that scripts know as FlxColor. When a script changes one of its colours, the colour changes for
// all scripts.
#pragma once

class Class;

struct CustomFlxColor {
    static const Class& classTable();
};
