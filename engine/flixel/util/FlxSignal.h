// Calls its listeners when something happens, in the order in which they were added. Adding the same function
// twice has no effect.
//
//     FlxTypedSignal<int, int> gameResized{this}; // a member of an object
//     gameResized.add([](int width, int height) { ... });
//     gameResized.dispatch(1280, 720);
#pragma once

#include "core/core.h"

// The base class of all signals. Scripts use it directly, with any arguments.
class SignalBase : public Object {
public:
    static const Class& classTable();
    SignalBase() = default;
    explicit SignalBase(Object* owner) : Object(owner) {}

    void addListener(const Value& listener, bool once = false);
    void removeListener(const Value& listener);
    bool hasListener(const Value& listener) const { return listeners_.contains(listener); }
    void removeAll();
    void dispatchValues(std::span<const Value> arguments);

protected:
    const Class& partClass() const override { return classTable(); }

    template<class Call> void callEach(Call call) {
        const Ref<Object> held = this;
        listeners_.walk([&](const Value& listener) {
            if (once_.remove(listener)) listeners_.remove(listener);
            call(listener);
        });
    }

private:
    List<Value> listeners_, once_;
};

template<class... A> class FlxTypedSignal final : public SignalBase {
public:
    using Listener = Function<void(A...)>;
    using SignalBase::SignalBase;

    void add(const Listener& listener) { addListener(listener); }
    void addOnce(const Listener& listener) { addListener(listener, true); }
    void remove(const Listener& listener) { removeListener(listener); }
    bool has(const Listener& listener) const { return hasListener(listener); }
    void dispatch(A... arguments) {
        callEach([&](const Value& listener) { listener.to<Listener>()(arguments...); });
    }
};

using FlxSignal = FlxTypedSignal<>;
