// Tells whoever listens that something happened:
//
//     FlxTypedSignal<int, int> gameResized{this}; // a member of an object
//     gameResized.add([](int width, int height) { ... });
//     gameResized.dispatch(1280, 720);
#pragma once

#include "core/core.h"

// What all signals share, and what scripts see of them.
class SignalBase : public Object {
public:
    static const Class& classTable();
    SignalBase() = default;
    explicit SignalBase(Object* owner) : Object(owner) {}

    // Listeners are called in the order of adding. The same function counts once.
    void addCallable(Ref<Callable> listener, bool once = false);
    void removeCallable(Ref<Callable> listener);
    bool hasCallable(Ref<Callable> listener) const;
    void removeAll() { entries_.clear(); }
    static Value dispatchValues(SignalBase& signal, Class::Arguments arguments);

protected:
    const Class& partClass() const override { return classTable(); }
    // Those that listen now, each unless it was removed before its turn.
    template<class F> void forEachListener(F&& call) {
        const Ref<SignalBase> held = this;
        const std::vector<Entry> entries = entries_;
        for (const Entry& entry : entries) {
            if (!hasCallable(entry.function)) continue;
            if (entry.once) removeCallable(entry.function);
            call(entry.function.get());
        }
    }

private:
    struct Entry {
        Ref<Callable> function;
        bool once;
    };
    std::vector<Entry> entries_;
};

template<class... A> class FlxTypedSignal final : public SignalBase {
public:
    using SignalBase::SignalBase;
    using Listener = Function<void(A...)>;

    void add(Listener listener) { addCallable(listener.callable()); }
    void addOnce(Listener listener) { addCallable(listener.callable(), true); }
    void remove(Listener listener) { removeCallable(listener.callable()); }
    bool has(Listener listener) const { return hasCallable(listener.callable()); }
    void dispatch(A... arguments) {
        forEachListener([&](Callable* function) {
            const Listener listener(function);
            listener(arguments...);
        });
    }
};

using FlxSignal = FlxTypedSignal<>;
