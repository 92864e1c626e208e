// Files and folders for scripts. C++ code has Files.
#pragma once

class Class;

struct FileSystem {
    static const Class& classTable();
};
