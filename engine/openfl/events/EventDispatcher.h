// An object that others can listen to.
#pragma once

#include "core/core.h"

class Event;

class EventDispatcher : public Object {
public:
    using Listener = Function<void(Ref<Event>)>;
    static const Class& classTable();

    // Listeners with a higher priority are called first, those with the same priority in the order in which
    // they were added. Adding a listener twice has no effect.
    void addEventListener(const std::string& type, Listener listener, bool useCapture = false,
                          int priority = 0);
    void removeEventListener(const std::string& type, Listener listener, bool useCapture = false);
    bool hasEventListener(const std::string& type) const;
    // Calls the listeners for the event's type. Returns false if there are none. Listeners may be added and
    // removed during the call. An added listener is first called for the next event. A removed one isn't
    // called any more.
    virtual bool dispatchEvent(Ref<Event> event);

private:
    struct Entry {
        std::string type;
        Listener listener;
        int priority;
    };
    bool has(const std::string& type, const Listener& listener) const;
    std::vector<Entry> entries_;
};
