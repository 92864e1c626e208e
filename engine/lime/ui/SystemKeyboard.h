// Asks the window system for what SDL doesn't report: the moment when a key was pressed (SDL's own timestamp
// is late after a long frame), and that a screen lock or an open menu has taken the keyboard.
#pragma once

struct SDL_KeyboardEvent;

// Call this before the first event. It changes the timestamps of SDL_KEYDOWN events: read them only with
// secondsSince().
void watchKeyboard();
double secondsSince(const SDL_KeyboardEvent& press);
// Call this when the event queue is empty. It adds SDL's focus event when the window loses the keyboard or
// gets it back. The event comes twice if SDL reports the change, too.
void checkFocus();
