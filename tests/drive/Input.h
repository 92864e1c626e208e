// Real events of the keyboard, the mouse and one gamepad, made from names.
#pragma once

#include <string_view>

struct _SDL_GameController;

class Input {
public:
    ~Input();
    // By its name in FlxKey, or MOUSE_LEFT, MOUSE_RIGHT, MOUSE_MIDDLE.
    void key(std::string_view name, bool down);
    // As if typed: the character's key, with shift if need be; without a key only the text.
    void character(std::string_view character, bool down);
    void moveMouse(int x, int y); // window pixels
    void turnWheel(int steps);
    // By its name in FlxGamepadInputID. The gamepad is plugged in with the first press.
    void gamepadButton(std::string_view name, bool down);
    void unplugGamepad();
    // The cross on the window.
    void closeWindow();

private:
    void keyEvent(int scancode, bool down, std::string_view typed);
    void mouseButton(int button, bool down);

    int modifiers_ = 0;
    int mouseX_ = 0, mouseY_ = 0;
    int mouseButtons_ = 0;
    _SDL_GameController* gamepad_ = nullptr;
};
