// JSON for scripts. C++ code has the functions of core/Json.h.
#pragma once

class Class;

struct Json {
    static const Class& classTable();
};
