// What happens when a tween reaches its end.
#pragma once

class Class;

enum class FlxTweenType {
    PERSIST = 1,  // it stops, and can be started again
    LOOPING = 2,  // it starts again from the beginning
    PINGPONG = 4, // it goes back, then forwards again, and so on
    ONESHOT = 8,  // it is removed
    BACKWARD = 16 // like ONESHOT, but the values go from the end to the start
};

template<class E> const Class& enumTable();
template<> const Class& enumTable<FlxTweenType>();
