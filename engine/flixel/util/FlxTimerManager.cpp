/*
 * Holds references to running timers and passes the time of each frame on to them. Timers enter
 * and leave the list through their own start() and cancel(), which can also happen in callbacks
 * while the list is being walked.
 */
#include "flixel/util/FlxTimerManager.h"

const Class& FlxTimerManager::classTable() {
    static const Class& table = define<FlxTimerManager, FlxBasic>("flixel.util.FlxTimerManager")
                                    .constructor<>()
                                    .method("add", &FlxTimerManager::add)
                                    .method("remove", &FlxTimerManager::remove)
                                    .method("forEach", &FlxTimerManager::forEach)
                                    .method("clear", &FlxTimerManager::clear)
                                    .method("completeAll", &FlxTimerManager::completeAll);
    return table;
}

void FlxTimerManager::add(const Ref<FlxTimer>& timer) {
    // A timer that was in the list twice would run at double speed.
    if (timer && !timers_.contains(timer)) timers_.push(timer);
}

void FlxTimerManager::remove(const Ref<FlxTimer>& timer) { timers_.remove(timer); }

void FlxTimerManager::forEach(const Function<void(Ref<FlxTimer>)>& visit) const {
    timers_.walk([&](const Ref<FlxTimer>& timer) { visit(timer); });
}

// The timers aren't cancelled: they stay active but stand still until start() adds them again.
void FlxTimerManager::clear() { timers_.clear(); }

void FlxTimerManager::completeAll() {
    timers_.walk([](const Ref<FlxTimer>& timer) {
        if (timer->loops == 0) return;
        // The number of loops is fixed beforehand, so a callback that restarts its timer can't
        // keep this going forever. Each step passes just the time that is left: 1.5 if 0.5 of 2
        // seconds are over.
        for (int left = timer->loopsLeft(); left > 0 && timer->active && !timer->finished; --left)
            timer->update(std::max(timer->timeLeft(), 0.));
    });
}

void FlxTimerManager::update(double elapsed) {
    timers_.walk([&](const Ref<FlxTimer>& timer) { timer->update(elapsed); });
}

void FlxTimerManager::destroy() {
    clear();
    FlxBasic::destroy();
}
