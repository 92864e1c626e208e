// Counts how many scripts wait for each other, whatever their language: one that fires the event that it
// answers must not exhaust the stack.
#pragma once

class ScriptDepth {
public:
    ScriptDepth() : isDeepest_(++now_ > most && !isBroken_) { isBroken_ = isBroken_ || isDeepest_; }
    ~ScriptDepth() {
        if (--now_ == 0) isBroken_ = false;
    }
    ScriptDepth(const ScriptDepth&) = delete;
    // Then no further call is made until all of them have returned: two such scripts would go on for ever,
    // each calling the other at every depth.
    bool isTooDeep() const { return isBroken_; }
    // Whether this is the call that went too far.
    bool isDeepest() const { return isDeepest_; }

private:
    static constexpr int most = 100;
    static inline int now_ = 0;
    static inline bool isBroken_ = false;
    const bool isDeepest_;
};
