// Counts how many scripts wait for each other, whatever their language: one that fires the event that it
// answers must not exhaust the stack.
#pragma once

class ScriptDepth {
public:
    ScriptDepth() { ++now_; }
    ~ScriptDepth() { --now_; }
    ScriptDepth(const ScriptDepth&) = delete;
    bool isTooDeep() const { return now_ > most; }

private:
    static constexpr int most = 100;
    static inline int now_ = 0;
};
