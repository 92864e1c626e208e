// Whatever others can listen to.
#pragma once

#include "core/core.h"

class Event;

class EventDispatcher : public Object {
public:
    using Listener = Function<void(Ref<Event>)>;
    static const Class& classTable();

    // Higher priorities hear first, equal ones in the order of adding. An equal listener counts once.
    void addEventListener(const std::string& type, Listener listener, bool useCapture = false,
                          int priority = 0);
    void removeEventListener(const std::string& type, Listener listener, bool useCapture = false);
    bool hasEventListener(const std::string& type) const;
    // Listeners may come and go meanwhile: new ones wait for the next event, removed ones hear nothing.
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
