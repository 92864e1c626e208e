// Functions that both C++ code and scripts can call. A Function is a handle to a Callable, and a Value can
// hold the same Callable.
#pragma once

#include "core/Value.h"

#include <span>

// Counts nested calls of script functions and calls through a Value. Throws an error beyond 1000, so that
// endless recursion in a script doesn't crash the game.
class CallDepth {
public:
    CallDepth() { enter(); }
    ~CallDepth() { leave(); }
    CallDepth(const CallDepth&) = delete;
    static void enter() {
        if (now >= most) throwOverflow();
        ++now;
    }
    static void leave() { --now; }
    static inline int now = 0;
    static constexpr int most = 1000;

private:
    [[noreturn]] static void throwOverflow();
};

// Any function that a Value can hold, whether it is written in C++, HScript or Lua.
class Callable : public Object {
public:
    Callable() { setFreedAtOnce(); }
    static const Class& classTable();
    ValueKind valueKind() const override { return ValueKind::Function; }
    virtual Value call(std::span<const Value> arguments) = 0;
    // Whether both are the same function. Two bound methods are equal when they have the same object and
    // method.
    virtual bool equals(const Callable& other) const { return this == &other; }
    // False once the script that the function belongs to has ended: calls then return null.
    virtual bool isAlive() const { return true; }
    std::string toString() const override { return "<function>"; }

protected:
    const Class& partClass() const override { return classTable(); }
};

template<class Signature> class TypedCallable;
template<class R, class... A> class TypedCallable<R(A...)> : public Callable {
public:
    virtual R run(A... arguments) = 0;
    Value call(std::span<const Value> arguments) override {
        return callWith(arguments, std::index_sequence_for<A...>());
    }

private:
    template<std::size_t... I> Value callWith(std::span<const Value> given, std::index_sequence<I...>) {
        auto argument = [&](std::size_t i) { return i < given.size() ? given[i] : Value(); };
        (void)argument;
        if constexpr (std::is_void_v<R>) {
            run(argument(I).template to<std::remove_cvref_t<A>>()...);
            return {};
        } else {
            return run(argument(I).template to<std::remove_cvref_t<A>>()...);
        }
    }
};

template<class Signature> class Function;
template<class R, class... A> class Function<R(A...)> {
public:
    Function() = default;
    Function(std::nullptr_t) {}
    explicit Function(Callable* callable)
        : callable_(callable), typed_(dynamic_cast<TypedCallable<R(A...)>*>(callable)) {}
    template<class F>
    requires(std::is_invocable_r_v<R, F&, A...> && !std::is_same_v<std::remove_cvref_t<F>, Function>)
        Function(F function) {
        struct Lambda final : TypedCallable<R(A...)> {
            explicit Lambda(F function) : function(std::move(function)) {}
            R run(A... arguments) override { return R(function(std::forward<A>(arguments)...)); }
            F function;
        };
        typed_ = new Lambda(std::move(function));
        callable_ = typed_;
    }

    // False for an empty handle, and for a script function whose script has ended.
    explicit operator bool() const { return typed_ || (callable_ && callable_->isAlive()); }
    // Keeps the function alive during the call, because the function may clear or replace this handle.
    R operator()(A... arguments) const {
        const Ref<Callable> held = callable_;
        if (typed_) return typed_->run(std::forward<A>(arguments)...);
        const Value values[] = {Value(arguments)..., Value()};
        const Value result = held->call({values, sizeof...(A)});
        if constexpr (!std::is_void_v<R>) return result.template to<R>();
    }
    Callable* callable() const { return callable_.get(); }
    friend bool operator==(const Function& a, const Function& b) {
        return a.callable_ == b.callable_ ||
               (a.callable_ && b.callable_ && a.callable_->equals(*b.callable_));
    }

private:
    Ref<Callable> callable_;
    TypedCallable<R(A...)>* typed_ = nullptr;
};

// Binds a method to its object. Binding the same method again gives an equal Function, so that a listener can
// be removed.
template<class T, class C, class R, class... A> Function<R(A...)> bound(T* self, R (C::*method)(A...)) {
    struct Bound final : TypedCallable<R(A...)> {
        Bound(T* self, R (C::*method)(A...)) : self(self), method(method) {}
        R run(A... arguments) override { return (self.get()->*method)(std::forward<A>(arguments)...); }
        bool equals(const Callable& other) const override {
            auto* same = dynamic_cast<const Bound*>(&other);
            return same && same->self == self && same->method == method;
        }
        const Ref<T> self;
        R (C::*const method)(A...);
    };
    return Function<R(A...)>(static_cast<Callable*>(new Bound(self, method)));
}
