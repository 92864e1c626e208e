// The codes of gamepad buttons, sticks and triggers. They are stored in saved settings, so they must not
// change. A is the lower button of the four, or the one labelled A on Nintendo's gamepads.
#pragma once

#include "core/core.h"

class FlxGamepadInputID {
public:
    static const Class& classTable();
    static constexpr int ANY = -2, NONE = -1, A = 0, B = 1, X = 2, Y = 3, LEFT_SHOULDER = 4,
                         RIGHT_SHOULDER = 5, BACK = 6, START = 7, LEFT_STICK_CLICK = 8, RIGHT_STICK_CLICK = 9,
                         GUIDE = 10, DPAD_UP = 11, DPAD_DOWN = 12, DPAD_LEFT = 13, DPAD_RIGHT = 14,
                         LEFT_TRIGGER_BUTTON = 15, RIGHT_TRIGGER_BUTTON = 16, LEFT_TRIGGER = 17,
                         RIGHT_TRIGGER = 18, LEFT_ANALOG_STICK = 19, RIGHT_ANALOG_STICK = 20, DPAD = 21,
                         TILT_PITCH = 26, TILT_ROLL = 27, POINTER_X = 28, POINTER_Y = 29, EXTRA_0 = 30,
                         EXTRA_1 = 31, EXTRA_2 = 32, EXTRA_3 = 33, LEFT_STICK_DIGITAL_UP = 34,
                         LEFT_STICK_DIGITAL_RIGHT = 35, LEFT_STICK_DIGITAL_DOWN = 36,
                         LEFT_STICK_DIGITAL_LEFT = 37, RIGHT_STICK_DIGITAL_UP = 38,
                         RIGHT_STICK_DIGITAL_RIGHT = 39, RIGHT_STICK_DIGITAL_DOWN = 40,
                         RIGHT_STICK_DIGITAL_LEFT = 41;
    static std::optional<int> fromString(std::string_view name);
    static std::string toString(int code);
    static Map fromStringMap();
    static Map toStringMap();
};
