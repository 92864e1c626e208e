// Loads a whole text from the network: `data` holds it when "complete" comes.
#pragma once

#include "openfl/net/URLStream.h"

class URLLoader : public URLStream {
public:
    static const Class& classTable();

    std::string data;

protected:
    void completed() override { data = std::move(received_); }
};
