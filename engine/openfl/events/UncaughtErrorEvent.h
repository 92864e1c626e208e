#pragma once

#include "openfl/events/Event.h"

class UncaughtErrorEvent final : public Event {
public:
    static const Class& classTable();
    void init(std::string type, Value error) {
        Event::init(std::move(type));
        this->error = error;
    }
    Value error;
    // What was thrown, for C++: valid while the event is told.
    const std::exception* exception = nullptr;
};
