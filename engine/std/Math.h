// Mathematics for scripts. C++ code has <cmath>.
#pragma once

class Class;

struct Math {
    static const Class& classTable();
};
