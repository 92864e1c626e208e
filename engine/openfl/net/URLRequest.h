// The address that a URLStream loads.
#pragma once

#include "core/core.h"

class URLRequest : public Object {
public:
    static const Class& classTable();
    void init(std::string url) { this->url = std::move(url); }

    std::string url;
};
