// Which files a dialog offers: "*.png;*.ogg", or simply "json".
#pragma once

#include "core/core.h"

class FileFilter : public Object {
public:
    static const Class& classTable();
    void init(std::string description, std::string extension);

    std::string description, extension;
};
