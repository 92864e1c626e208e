// An error that no code has caught. Dispatched to the listeners of
// `Lib.current.loaderInfo.uncaughtErrorEvents`.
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
    // The C++ exception, for C++ listeners. Valid only during the event.
    const std::exception* exception = nullptr;
};
