// Steps timers. One of one's own is updated by hand.
#pragma once

#include "flixel/FlxBasic.h"
#include "flixel/util/FlxTimer.h"

class FlxTimerManager final : public FlxBasic {
public:
    static const Class& classTable();

    void add(const Ref<FlxTimer>& timer);
    void remove(const Ref<FlxTimer>& timer);
    void forEach(const Function<void(Ref<FlxTimer>)>& visit) const;
    // Drops all, without callbacks.
    void clear();
    // Runs all rounds that are left; endless ones stay.
    void completeAll();

    void update(double elapsed) override;
    void destroy() override;

private:
    List<Ref<FlxTimer>> timers_;
};
