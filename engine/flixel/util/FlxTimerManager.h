// Updates timers. The game only updates FlxTimer::globalManager: add any other manager to a state, or call
// update() yourself.
#pragma once

#include "flixel/FlxBasic.h"
#include "flixel/util/FlxTimer.h"

class FlxTimerManager final : public FlxBasic {
public:
    static const Class& classTable();

    void add(const Ref<FlxTimer>& timer);
    void remove(const Ref<FlxTimer>& timer);
    void forEach(const Function<void(Ref<FlxTimer>)>& visit) const;
    // Removes all timers without calling their callbacks.
    void clear();
    // Runs all remaining loops immediately, except those of endless or paused timers.
    void completeAll();

    void update(double elapsed) override;
    void destroy() override;

private:
    List<Ref<FlxTimer>> timers_;
};
