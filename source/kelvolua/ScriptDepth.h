// Limits how deeply calls of Lua and HScript functions are nested. Otherwise, a script that triggers an event
// in its onEvent() would overflow the stack.
#pragma once

class ScriptDepth {
public:
    ScriptDepth() : isDeepest_(++now_ > most && !isBroken_) { isBroken_ = isBroken_ || isDeepest_; }
    ~ScriptDepth() {
        if (--now_ == 0) isBroken_ = false;
    }
    ScriptDepth(const ScriptDepth&) = delete;
    // Whether the limit was exceeded. Then no further call may be made until all running calls have returned.
    // Refusing only the calls beyond the limit isn't enough: if each function makes two further calls, their
    // number doubles at each level, and the game hangs.
    bool isTooDeep() const { return isBroken_; }
    // Whether this call is the one that exceeded the limit.
    bool isDeepest() const { return isDeepest_; }

private:
    static constexpr int most = 100;
    static inline int now_ = 0;
    static inline bool isBroken_ = false;
    const bool isDeepest_;
};
