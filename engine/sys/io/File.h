// The path of a file. Scripts also read and write files with this class, while C++ code uses Files.
#pragma once

#include "core/core.h"

class File : public Object {
public:
    static const Class& classTable();
    void init(const std::string& path) { nativePath = path; }
    static Ref<File> applicationDirectory();

    std::string nativePath;
};
