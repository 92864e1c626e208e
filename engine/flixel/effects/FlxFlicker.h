// Lets something flicker for a while.
#pragma once

#include "flixel/util/FlxTimer.h"

class FlxObject;

class FlxFlicker final : public FlxTimer {
public:
    static const Class& classTable();

    // Duration 0: endless. Without `forceRestart` one that flickers already keeps doing so.
    static Ref<FlxFlicker> flicker(const Ref<FlxObject>& object, double duration = 1, double interval = 0.04,
                                   bool endVisibility = true, bool forceRestart = true,
                                   const Function<void(Ref<FlxFlicker>)>& onComplete = nullptr,
                                   const Function<void(Ref<FlxFlicker>)>& onProgress = nullptr);
    static bool isFlickering(const Ref<FlxObject>& object) { return bool(find(object)); }
    // Ends it without its callback.
    static void stopFlickering(const Ref<FlxObject>& object);

    void stop();

    Ref<FlxObject> object;
    bool endVisibility = true;
    Function<void(Ref<FlxFlicker>)> completionCallback, progressCallback;

private:
    static Ref<FlxFlicker> find(const Ref<FlxObject>& object);
    void turn();
};
