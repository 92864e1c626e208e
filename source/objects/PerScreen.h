// A cache for values that were computed from assets. It is emptied when the screen changes, or when
// `LoadedAssets` has dropped assets in order to read them again.
#pragma once

#include "backend/LoadedAssets.h"
#include "flixel/FlxG.h"
#include "flixel/FlxState.h"

template<class T> class PerScreen {
public:
    T& operator*() {
        if (screen_.lock() != FlxG::state || timesForgotten_ != LoadedAssets::timesForgotten) value_ = T();
        screen_ = FlxG::state;
        timesForgotten_ = LoadedAssets::timesForgotten;
        return value_;
    }
    T* operator->() { return &**this; }

private:
    Weak<FlxState> screen_;
    int timesForgotten_ = 0;
    T value_;
};
