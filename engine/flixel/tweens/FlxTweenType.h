// What a tween does at its end.
#pragma once

class Class;

enum class FlxTweenType {
    PERSIST = 1,  // stays, and can be started again
    LOOPING = 2,  // starts over
    PINGPONG = 4, // turns round
    ONESHOT = 8,  // is done
    BACKWARD = 16 // the same, but it runs from the end to the start
};

template<class E> const Class& enumTable();
template<> const Class& enumTable<FlxTweenType>();
