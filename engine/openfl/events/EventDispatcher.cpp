#include "openfl/events/EventDispatcher.h"

#include "openfl/events/Event.h"

const Class& EventDispatcher::classTable() {
    static const Class& table =
        define<EventDispatcher, Object>("openfl.events.EventDispatcher")
            .constructor<>()
            .method("addEventListener", &EventDispatcher::addEventListener, {false, 0})
            .method("removeEventListener", &EventDispatcher::removeEventListener, {false})
            .method("hasEventListener", &EventDispatcher::hasEventListener)
            .method("dispatchEvent", &EventDispatcher::dispatchEvent);
    return table;
}

void EventDispatcher::addEventListener(const std::string& type, Listener listener, bool, int priority) {
    if (!listener || has(type, listener)) return;
    auto lower = std::find_if(entries_.begin(), entries_.end(),
                              [&](const Entry& entry) { return entry.priority < priority; });
    entries_.insert(lower, {type, std::move(listener), priority});
}

void EventDispatcher::removeEventListener(const std::string& type, Listener listener, bool) {
    std::erase_if(entries_,
                  [&](const Entry& entry) { return entry.type == type && entry.listener == listener; });
}

bool EventDispatcher::hasEventListener(const std::string& type) const {
    return std::any_of(entries_.begin(), entries_.end(),
                       [&](const Entry& entry) { return entry.type == type; });
}

bool EventDispatcher::has(const std::string& type, const Listener& listener) const {
    return std::any_of(entries_.begin(), entries_.end(),
                       [&](const Entry& entry) { return entry.type == type && entry.listener == listener; });
}

bool EventDispatcher::dispatchEvent(Ref<Event> event) {
    const Ref<EventDispatcher> held = this;
    event->target = this;
    std::vector<Listener> listeners;
    for (const Entry& entry : entries_)
        if (entry.type == event->type) listeners.push_back(entry.listener);
    for (const Listener& listener : listeners)
        if (has(event->type, listener)) listener(event);
    return !listeners.empty();
}
