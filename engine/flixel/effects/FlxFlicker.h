// Makes an object flicker for a while.
#pragma once

#include "flixel/util/FlxTimer.h"

class FlxObject;

class FlxFlicker final : public FlxTimer {
public:
    static const Class& classTable();

    // A duration of 0 means endless. Without `forceRestart`, an object that already flickers isn't changed.
    static Ref<FlxFlicker> flicker(const Ref<FlxObject>& object, double duration = 1, double interval = 0.04,
                                   bool endVisibility = true, bool forceRestart = true,
                                   const Function<void(Ref<FlxFlicker>)>& onComplete = nullptr,
                                   const Function<void(Ref<FlxFlicker>)>& onProgress = nullptr);
    static bool isFlickering(const Ref<FlxObject>& object) { return bool(find(object)); }
    // Stops the flickering without calling its callback.
    static void stopFlickering(const Ref<FlxObject>& object);

    void stop();

    Ref<FlxObject> object;
    bool endVisibility = true;
    Function<void(Ref<FlxFlicker>)> completionCallback, progressCallback;

private:
    static Ref<FlxFlicker> find(const Ref<FlxObject>& object);
    void toggle();
};
