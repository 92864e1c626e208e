#include "flixel/util/FlxSignal.h"

namespace {
void add(SignalBase& signal, Ref<Callable> listener) { signal.addCallable(listener); }
void addOnce(SignalBase& signal, Ref<Callable> listener) { signal.addCallable(listener, true); }
}

const Class& SignalBase::classTable() {
    static const Class& table = define<SignalBase, Object>("flixel.util.FlxSignal")
                                    .constructor<>()
                                    .method("add", add)
                                    .method("addOnce", addOnce)
                                    .method("remove", &SignalBase::removeCallable)
                                    .method("removeAll", &SignalBase::removeAll)
                                    .method("has", &SignalBase::hasCallable)
                                    .method("dispatch", &SignalBase::dispatchValues);
    return table;
}

void SignalBase::addCallable(Ref<Callable> listener, bool once) {
    if (listener && !hasCallable(listener)) entries_.push_back({listener, once});
}

void SignalBase::removeCallable(Ref<Callable> listener) {
    if (!listener) return;
    std::erase_if(entries_, [&](const Entry& other) { return other.function->equals(*listener); });
}

bool SignalBase::hasCallable(Ref<Callable> listener) const {
    return listener && std::any_of(entries_.begin(), entries_.end(),
                                   [&](const Entry& other) { return other.function->equals(*listener); });
}

Value SignalBase::dispatchValues(SignalBase& signal, Class::Arguments arguments) {
    signal.forEachListener([&](Callable* function) { function->call(arguments); });
    return {};
}
