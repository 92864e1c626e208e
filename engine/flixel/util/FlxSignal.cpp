/*
 * Keeps listeners as untyped values, so that scripts and typed signals share the same lists. A
 * one-time listener is in both lists, and callEach() takes it out of both before calling it, so it
 * doesn't run again if it dispatches the signal itself.
 */
#include "flixel/util/FlxSignal.h"

const Class& SignalBase::classTable() {
    static const Class& table =
        define<SignalBase, Object>("flixel.util.FlxSignal")
            .constructor<>()
            .method(
                "add", +[](SignalBase& self, const Value& listener) { self.addListener(listener); })
            .method(
                "addOnce", +[](SignalBase& self, const Value& listener) { self.addListener(listener, true); })
            .method("remove", &SignalBase::removeListener)
            .method("removeAll", &SignalBase::removeAll)
            .method("has", &SignalBase::hasListener)
            .method(
                "dispatch", +[](SignalBase& self, std::span<const Value> arguments) {
                    self.dispatchValues(arguments);
                    return Value();
                });
    return table;
}

void SignalBase::addListener(const Value& listener, bool once) {
    // A function that is already present keeps its kind: addOnce() after add() doesn't make it a
    // one-time listener.
    if (!listener.isFunction() || listeners_.contains(listener)) return;
    listeners_.push(listener);
    if (once) once_.push(listener);
}

void SignalBase::removeListener(const Value& listener) {
    listeners_.remove(listener);
    // If it stayed here, adding the function again with add() would make it run only once.
    once_.remove(listener);
}

void SignalBase::removeAll() {
    listeners_.clear();
    once_.clear();
}

void SignalBase::dispatchValues(std::span<const Value> arguments) {
    callEach([&](const Value& listener) { listener(arguments); });
}
