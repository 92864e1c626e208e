// The tolerant JSON reader for scripts. C++ code has parseTolerantJson().
#pragma once

class Class;

struct TJSON {
    static const Class& classTable();
};
