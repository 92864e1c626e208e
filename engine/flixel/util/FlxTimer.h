// Calls a function after a time, once or again and again:
//
//     make<FlxTimer>()->start(0.5, [](Ref<FlxTimer> timer) { ... }, 3);
#pragma once

#include "core/core.h"

class FlxTimerManager;

class FlxTimer : public Object {
public:
    static const Class& classTable();
    static Ref<FlxTimerManager> globalManager;
    void init(const Ref<FlxTimerManager>& manager = nullptr);
    static Ref<FlxTimer> wait(double seconds, const Function<void()>& callback);

    // If `loops` is 0 or less, the timer repeats endlessly.
    FlxTimer* start(double time = 1, const Function<void(Ref<FlxTimer>)>& onComplete = nullptr,
                    int loops = 1);
    // Starts again, with another time if one is given.
    FlxTimer* reset(double newTime = -1);
    void cancel();
    void destroy();

    double time = 0; // seconds until `onComplete` is called, for each loop
    int loops = 0;
    bool active = false; // false pauses the timer
    bool finished = false;
    Function<void(Ref<FlxTimer>)> onComplete;

    int elapsedLoops() const { return elapsedLoops_; }
    int loopsLeft() const { return loops - elapsedLoops_; }
    double elapsedTime() const { return passed_; } // in the current loop
    double timeLeft() const { return time - passed_; }
    double progress() const { return time > 0 ? passed_ / time : 0; }

    void update(double elapsed);

private:
    Ref<FlxTimerManager> manager_;
    double passed_ = 0;
    int elapsedLoops_ = 0;
    int starts_ = 0; // lets update() notice that a callback has restarted the timer
};
