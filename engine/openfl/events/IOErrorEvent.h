// A transfer or a file operation has failed, for the reason in `text`.
#pragma once

#include "openfl/events/Event.h"

class IOErrorEvent : public Event {
public:
    static const Class& classTable();
    void init(std::string type, std::string text);

    std::string text;
};
