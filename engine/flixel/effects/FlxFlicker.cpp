#include "flixel/effects/FlxFlicker.h"

#include "flixel/FlxObject.h"
#include "flixel/util/FlxTimerManager.h"

#include <cmath>

const Class& FlxFlicker::classTable() {
    static const Class& table =
        define<FlxFlicker, FlxTimer>("flixel.effects.FlxFlicker")
            .field("object", &FlxFlicker::object)
            .field("endVisibility", &FlxFlicker::endVisibility)
            .field("completionCallback", &FlxFlicker::completionCallback)
            .field("progressCallback", &FlxFlicker::progressCallback)
            .method("stop", &FlxFlicker::stop)
            .staticMethod("flicker", &flicker, {1, 0.04, true, true, nullptr, nullptr})
            .staticMethod("isFlickering", &isFlickering)
            .staticMethod("stopFlickering", &stopFlickering);
    return table;
}

Ref<FlxFlicker> FlxFlicker::flicker(const Ref<FlxObject>& object, double duration, double interval,
                                    bool endVisibility, bool forceRestart,
                                    const Function<void(Ref<FlxFlicker>)>& onComplete,
                                    const Function<void(Ref<FlxFlicker>)>& onProgress) {
    if (!object) throwNullReference();
    if (const auto present = find(object)) {
        if (!forceRestart) return present;
        present->stop();
    }
    const auto flicker = make<FlxFlicker>();
    flicker->object = object;
    flicker->endVisibility = endVisibility;
    flicker->completionCallback = onComplete;
    flicker->progressCallback = onProgress;
    interval = std::max(interval, 1 / 60.);
    const int toggles = duration > 0 ? std::max(1, int(std::lround(duration / interval))) : 0;
    flicker->start(
        interval, [](const Ref<FlxTimer>& timer) { static_cast<FlxFlicker&>(*timer).toggle(); }, toggles);
    return flicker;
}

// Searches the timers, because there is no separate list of flickering objects. So a change of states, which
// removes all timers, also ends the flickering.
Ref<FlxFlicker> FlxFlicker::find(const Ref<FlxObject>& object) {
    Ref<FlxFlicker> found;
    globalManager->forEach([&](const Ref<FlxTimer>& timer) {
        const auto flicker = timer.as<FlxFlicker>();
        if (flicker && flicker->object == object) found = flicker;
    });
    return found;
}

void FlxFlicker::stopFlickering(const Ref<FlxObject>& object) {
    if (const auto present = find(object)) present->stop();
}

void FlxFlicker::stop() {
    cancel();
    object->set_visible(endVisibility);
}

void FlxFlicker::toggle() {
    object->set_visible(finished ? endVisibility : !object->visible());
    if (const auto callback = progressCallback) callback(this);
    if (!finished) return;
    if (const auto callback = completionCallback) callback(this);
}
