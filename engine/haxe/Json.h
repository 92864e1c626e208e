// JSON for scripts. C++ code has parseJson() and jsonText().
#pragma once

class Class;

struct Json {
    static const Class& classTable();
};
