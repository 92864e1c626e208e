/*
 * Registers the two flags by address, so scripts and C++ code read and write the same variables.
 */
#include "flixel/addons/transition/FlxTransitionableState.h"

const Class& FlxTransitionableState::classTable() {
    static const Class& table =
        define<FlxTransitionableState>("flixel.addons.transition.FlxTransitionableState")
            .statics("skipNextTransIn", &skipNextTransIn)
            .statics("skipNextTransOut", &skipNextTransOut);
    return table;
}
