// The class that HScripts know as FlxColor. When a script changes a colour of this class, such as
// FlxColor.RED, the colour changes for all scripts.
#pragma once

class Class;

struct CustomFlxColor {
    static const Class& classTable();
};
