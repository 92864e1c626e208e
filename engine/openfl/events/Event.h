// Something that happened. Listeners get it as their argument.
#pragma once

#include "openfl/events/EventDispatcher.h"

class Event : public Object {
public:
    static const Class& classTable();
    void init(std::string type) { this->type = std::move(type); }
    std::string toString() const override { return "[Event type=" + type + "]"; }

    std::string type;
    Ref<EventDispatcher> target; // the object that dispatched the event
};
