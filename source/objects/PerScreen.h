// Something that is worked out once and then kept for as long as the present screen lasts.
#pragma once

#include "flixel/FlxG.h"
#include "flixel/FlxState.h"

template<class T> class PerScreen {
public:
    T& operator*() {
        if (screen_.lock() != FlxG::state) value_ = T();
        screen_ = FlxG::state;
        return value_;
    }
    T* operator->() { return &**this; }

private:
    Weak<FlxState> screen_;
    T value_;
};
