/*
 * Counts the time that a manager passes to update(), and calls `onComplete` each time a loop is
 * over. start() resets the counters and enters the timer in its manager, and cancel() takes it out
 * again. A callback may cancel, pause or restart its own timer, so update() checks the state again
 * before each further loop.
 */
#include "flixel/util/FlxTimer.h"

#include "flixel/util/FlxTimerManager.h"

namespace {
// With a shorter time than this, the timer runs once in each frame.
constexpr double shortestTime = 1e-6;
}

Ref<FlxTimerManager> FlxTimer::globalManager = make<FlxTimerManager>();

const Class& FlxTimer::classTable() {
    static const Class& table = define<FlxTimer, Object>("flixel.util.FlxTimer")
                                    .constructor<Ref<FlxTimerManager>>({nullptr})
                                    .method("start", &FlxTimer::start, {1, nullptr, 1})
                                    .method("reset", &FlxTimer::reset, {-1})
                                    .method("cancel", &FlxTimer::cancel)
                                    .method("destroy", &FlxTimer::destroy)
                                    .field("time", &FlxTimer::time)
                                    .field("loops", &FlxTimer::loops)
                                    .field("active", &FlxTimer::active)
                                    .field("finished", &FlxTimer::finished)
                                    .field("onComplete", &FlxTimer::onComplete)
                                    .property("elapsedLoops", &FlxTimer::elapsedLoops)
                                    .property("loopsLeft", &FlxTimer::loopsLeft)
                                    .property("elapsedTime", &FlxTimer::elapsedTime)
                                    .property("timeLeft", &FlxTimer::timeLeft)
                                    .property("progress", &FlxTimer::progress)
                                    .statics("globalManager", &globalManager)
                                    .staticMethod("wait", &wait);
    return table;
}

// The global manager is looked up now: replacing it later doesn't move this timer.
void FlxTimer::init(const Ref<FlxTimerManager>& manager) { manager_ = manager ? manager : globalManager; }

Ref<FlxTimer> FlxTimer::wait(double seconds, const Function<void()>& callback) {
    // Report a missing callback now and not when the time is over, so that the error shows who has called
    // wait().
    if (!callback.callable()) throwNullReference();
    // The manager's list holds the timer, so the caller needn't keep the result.
    return make<FlxTimer>()->start(seconds, [callback](const Ref<FlxTimer>&) { callback(); });
}

FlxTimer* FlxTimer::start(double time, const Function<void(Ref<FlxTimer>)>& onComplete, int loops) {
    this->time = time;
    this->onComplete = onComplete;
    // Endless timers then have exactly 0 here, which FlxTimerManager::completeAll() tests for.
    this->loops = std::max(loops, 0);
    active = true;
    finished = false;
    passed_ = 0;
    elapsedLoops_ = 0;
    ++starts_;
    if (manager_) manager_->add(this);
    return this;
}

FlxTimer* FlxTimer::reset(double newTime) { return start(newTime < 0 ? time : newTime, onComplete, loops); }

void FlxTimer::cancel() {
    finished = true;
    active = false;
    if (manager_) manager_->remove(this);
}

void FlxTimer::destroy() {
    // Must come before `manager_` is cleared, or the timer would stay in the manager's list.
    cancel();
    onComplete = nullptr;
    manager_ = nullptr;
}

void FlxTimer::update(double elapsed) {
    if (!active || finished) return;
    // cancel() or the callback may drop the last other reference to this timer.
    const Ref<FlxTimer> held = this;
    const int run = starts_;
    passed_ += elapsed;
    // A long frame can complete several loops: with a time of 0.5, 1.2 seconds call the callback
    // twice and leave 0.2, if enough loops remain. After a restart, the rest of the frame doesn't
    // count for the new run.
    while (active && !finished && run == starts_ && passed_ >= time) {
        // With a time of 0, subtracting it would never end the loop.
        const bool isOneAFrame = !(time > shortestTime);
        passed_ = isOneAFrame ? 0 : passed_ - time;
        ++elapsedLoops_;
        // Cancel before the call, so that the callback sees `finished` as true and can restart the
        // timer without having that undone.
        if (loops > 0 && elapsedLoops_ >= loops) cancel();
        // Calls a copy, because the callback may replace `onComplete` while it runs.
        if (const auto callback = onComplete) callback(this);
        if (isOneAFrame) return;
    }
}
