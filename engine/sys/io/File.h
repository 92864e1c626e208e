// A file by its path; for scripts also the reading and writing of files. C++ code has Files.
#pragma once

#include "core/core.h"

class File : public Object {
public:
    static const Class& classTable();
    void init(const std::string& path) { nativePath = path; }
    static Ref<File> applicationDirectory();

    std::string nativePath;
};
