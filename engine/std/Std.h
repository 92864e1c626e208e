// Conversions for scripts. C++ code has the functions of core/Numbers.h and those of Value.
#pragma once

class Class;

struct Std {
    static const Class& classTable();
};
