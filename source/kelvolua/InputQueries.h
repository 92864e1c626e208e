// Tells Lua and HScript scripts which keys, gamepad buttons and actions are pressed. An action, such as
// "accept", has the keys and buttons that the player has chosen for it.
#pragma once

#include "core/core.h"

struct InputQueries {
    enum State { JustReleased = -1, Pressed = 1, JustPressed = 2 };

    // Null if there is no such key.
    template<State state> static Value keyboard(const std::string& key) { return keyboard(state, key); }
    template<State state> static bool gamepad(int id, const std::string& button) {
        return gamepad(state, id, button);
    }
    // "left", "down", "up" and "right" are the actions that hit notes, not those for menus.
    template<State state> static bool action(const std::string& name) { return action(state, name); }
    // From -1 to 1; right and down are positive. 0 if there is no such gamepad.
    static double gamepadAnalogX(int id, bool leftStick);
    static double gamepadAnalogY(int id, bool leftStick);

private:
    static Value keyboard(State state, const std::string& key);
    static bool gamepad(State state, int id, const std::string& button);
    static bool action(State state, const std::string& name);
};
