// A function of a Lua script that the game holds as a value. Once the script is closed, calls return null.
#pragma once

#include "core/Function.h"
#include "lua/LuaState.h"

class LuaFunction final : public Callable {
public:
    // `reference` is the key of the function in Lua's registry.
    LuaFunction(LuaState& state, int reference) : state_(&state), reference_(reference) {}
    ~LuaFunction() override { state_->releaseFunction(reference_); }
    Value call(std::span<const Value> arguments) override { return state_->callBack(*this, arguments); }
    bool equals(const Callable& other) const override {
        auto* function = dynamic_cast<const LuaFunction*>(&other);
        return function && function->state_ == state_ && state_->isSame(reference_, function->reference_);
    }
    bool isAlive() const override { return state_->isOpen(); }
    int reference() const { return reference_; }

private:
    Ref<LuaState> state_;
    int reference_;
};
