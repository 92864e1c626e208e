// Classes and enumerations as values, for scripts.
#pragma once

class Class;

struct Type {
    static const Class& classTable();
};
