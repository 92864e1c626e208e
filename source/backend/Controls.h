// Whether the player presses the keys or buttons of an action such as "note_left" or "accept".
#pragma once

#include "core/core.h"

class Controls final : public Object {
public:
    static const Class& classTable();
    void init();
    static Ref<Controls> instance;

    // The first key that matches counts; only then the gamepads are asked.
    bool justPressed(const std::string& action);
    bool pressed(const std::string& action);
    bool justReleased(const std::string& action);
    bool controllerMode = false; // a gamepad gave the last answer

    bool UI_UP_P() { return justPressed("ui_up"); }
    bool UI_DOWN_P() { return justPressed("ui_down"); }
    bool UI_LEFT_P() { return justPressed("ui_left"); }
    bool UI_RIGHT_P() { return justPressed("ui_right"); }
    bool NOTE_UP_P() { return justPressed("note_up"); }
    bool NOTE_DOWN_P() { return justPressed("note_down"); }
    bool NOTE_LEFT_P() { return justPressed("note_left"); }
    bool NOTE_RIGHT_P() { return justPressed("note_right"); }
    bool UI_UP() { return pressed("ui_up"); }
    bool UI_DOWN() { return pressed("ui_down"); }
    bool UI_LEFT() { return pressed("ui_left"); }
    bool UI_RIGHT() { return pressed("ui_right"); }
    bool NOTE_UP() { return pressed("note_up"); }
    bool NOTE_DOWN() { return pressed("note_down"); }
    bool NOTE_LEFT() { return pressed("note_left"); }
    bool NOTE_RIGHT() { return pressed("note_right"); }
    bool UI_UP_R() { return justReleased("ui_up"); }
    bool UI_DOWN_R() { return justReleased("ui_down"); }
    bool UI_LEFT_R() { return justReleased("ui_left"); }
    bool UI_RIGHT_R() { return justReleased("ui_right"); }
    bool NOTE_UP_R() { return justReleased("note_up"); }
    bool NOTE_DOWN_R() { return justReleased("note_down"); }
    bool NOTE_LEFT_R() { return justReleased("note_left"); }
    bool NOTE_RIGHT_R() { return justReleased("note_right"); }
    bool ACCEPT() { return justPressed("accept"); }
    bool BACK() { return justPressed("back"); }
    bool PAUSE() { return justPressed("pause"); }
    bool RESET() { return justPressed("reset"); }

    Map keyboardBinds{nullptr}, gamepadBinds{nullptr};
    bool _myGamepadJustPressed(const List<int>& buttons);
    bool _myGamepadPressed(const List<int>& buttons);
    bool _myGamepadJustReleased(const List<int>& buttons);

private:
    bool ask(const std::string& action, int state);
    bool askGamepads(const List<int>& buttons, int state);
};
