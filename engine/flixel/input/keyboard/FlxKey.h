// The codes of keys. They are stored in saved settings and other files, so they must not change.
#pragma once

#include "core/core.h"

#include <string_view>

class FlxKey {
public:
    static const Class& classTable();

    static constexpr int ANY = -2, NONE = -1, BACKSPACE = 8, TAB = 9, ENTER = 13, WINDOWS = 15, SHIFT = 16,
                         CONTROL = 17, ALT = 18, BREAK = 19, CAPSLOCK = 20, ESCAPE = 27, SPACE = 32,
                         PAGEUP = 33, PAGEDOWN = 34, END = 35, HOME = 36, LEFT = 37, UP = 38, RIGHT = 39,
                         DOWN = 40, INSERT = 45, DELETE = 46, ZERO = 48, ONE = 49, TWO = 50, THREE = 51,
                         FOUR = 52, FIVE = 53, SIX = 54, SEVEN = 55, EIGHT = 56, NINE = 57, A = 65, B = 66,
                         C = 67, D = 68, E = 69, F = 70, G = 71, H = 72, I = 73, J = 74, K = 75, L = 76,
                         M = 77, N = 78, O = 79, P = 80, Q = 81, R = 82, S = 83, T = 84, U = 85, V = 86,
                         W = 87, X = 88, Y = 89, Z = 90, NUMPADZERO = 96, NUMPADONE = 97, NUMPADTWO = 98,
                         NUMPADTHREE = 99, NUMPADFOUR = 100, NUMPADFIVE = 101, NUMPADSIX = 102,
                         NUMPADSEVEN = 103, NUMPADEIGHT = 104, NUMPADNINE = 105, NUMPADMULTIPLY = 106,
                         NUMPADPLUS = 107, NUMPADMINUS = 109, NUMPADPERIOD = 110, NUMPADSLASH = 111, F1 = 112,
                         F2 = 113, F3 = 114, F4 = 115, F5 = 116, F6 = 117, F7 = 118, F8 = 119, F9 = 120,
                         F10 = 121, F11 = 122, F12 = 123, NUMLOCK = 144, SCROLL_LOCK = 145, SEMICOLON = 186,
                         PLUS = 187, COMMA = 188, MINUS = 189, PERIOD = 190, SLASH = 191, GRAVEACCENT = 192,
                         LBRACKET = 219, BACKSLASH = 220, RBRACKET = 221, QUOTE = 222, PRINTSCREEN = 301,
                         MENU = 302;

    // The code of a key by its name, in any letter case. Empty for an unknown name.
    static std::optional<int> fromString(std::string_view name);
    static std::string toString(int code);
    static Map fromStringMap();
    static Map toStringMap();
    // The code of a key event; NONE when the key has none.
    static int fromSdl(int keycode, int scancode);
};
