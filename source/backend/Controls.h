// Tells whether the player presses the keys or buttons of an action such as "note_left" or "accept".
#pragma once

#include "core/core.h"

class Controls final : public Object {
public:
    static const Class& classTable();
    void init();
    static Ref<Controls> instance;

    // These check the keyboard first, then the gamepads.
    bool justPressed(const std::string& action) const;
    bool pressed(const std::string& action) const;
    bool justReleased(const std::string& action) const;
    mutable bool controllerMode = false; // whether the player's last input came from a gamepad

    bool UI_UP_P() const { return justPressed("ui_up"); }
    bool UI_DOWN_P() const { return justPressed("ui_down"); }
    bool UI_LEFT_P() const { return justPressed("ui_left"); }
    bool UI_RIGHT_P() const { return justPressed("ui_right"); }
    bool NOTE_UP_P() const { return justPressed("note_up"); }
    bool NOTE_DOWN_P() const { return justPressed("note_down"); }
    bool NOTE_LEFT_P() const { return justPressed("note_left"); }
    bool NOTE_RIGHT_P() const { return justPressed("note_right"); }
    bool UI_UP() const { return pressed("ui_up"); }
    bool UI_DOWN() const { return pressed("ui_down"); }
    bool UI_LEFT() const { return pressed("ui_left"); }
    bool UI_RIGHT() const { return pressed("ui_right"); }
    bool NOTE_UP() const { return pressed("note_up"); }
    bool NOTE_DOWN() const { return pressed("note_down"); }
    bool NOTE_LEFT() const { return pressed("note_left"); }
    bool NOTE_RIGHT() const { return pressed("note_right"); }
    bool UI_UP_R() const { return justReleased("ui_up"); }
    bool UI_DOWN_R() const { return justReleased("ui_down"); }
    bool UI_LEFT_R() const { return justReleased("ui_left"); }
    bool UI_RIGHT_R() const { return justReleased("ui_right"); }
    bool NOTE_UP_R() const { return justReleased("note_up"); }
    bool NOTE_DOWN_R() const { return justReleased("note_down"); }
    bool NOTE_LEFT_R() const { return justReleased("note_left"); }
    bool NOTE_RIGHT_R() const { return justReleased("note_right"); }
    bool ACCEPT() const { return justPressed("accept"); }
    bool BACK() const { return justPressed("back"); }
    bool PAUSE() const { return justPressed("pause"); }
    bool RESET() const { return justPressed("reset"); }

    Map keyboardBinds{nullptr}, gamepadBinds{nullptr};
    bool _myGamepadJustPressed(const List<int>& buttons) const;
    bool _myGamepadPressed(const List<int>& buttons) const;
    bool _myGamepadJustReleased(const List<int>& buttons) const;

private:
    bool ask(const std::string& action, int state) const;
    bool askGamepads(const List<int>& buttons, int state) const;
};
