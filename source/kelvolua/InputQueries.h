// What scripts of both languages ask about keys, gamepads and actions.
#pragma once

#include "core/core.h"

struct InputQueries {
    enum State { JustReleased = -1, Pressed = 1, JustPressed = 2 };

    // Null for what is no key.
    template<State state> static Value keyboard(const std::string& key) { return keyboard(state, key); }
    template<State state> static bool gamepad(int id, const std::string& button) {
        return gamepad(state, id, button);
    }
    // "left" and its like mean the lanes.
    template<State state> static bool action(const std::string& name) { return action(state, name); }
    // Right and down are positive; 0 without such a gamepad.
    static double gamepadAnalogX(int id, bool leftStick);
    static double gamepadAnalogY(int id, bool leftStick);

private:
    static Value keyboard(State state, const std::string& key);
    static bool gamepad(State state, int id, const std::string& button);
    static bool action(State state, const std::string& name);
};
