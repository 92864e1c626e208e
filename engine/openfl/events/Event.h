// Something that happened, as listeners get it.
#pragma once

#include "openfl/events/EventDispatcher.h"

class Event : public Object {
public:
    static const Class& classTable();
    void init(std::string type) { this->type = std::move(type); }
    std::string toString() const override { return "[Event type=" + type + "]"; }

    std::string type;
    Ref<EventDispatcher> target; // whoever dispatches it
};
