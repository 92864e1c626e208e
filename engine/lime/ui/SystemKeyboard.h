// What the window system tells of the keyboard and SDL doesn't: when a key was pressed, for SDL's own stamp
// is late after a long frame, and when a screen lock or an open menu takes only the keyboard.
#pragma once

struct SDL_KeyboardEvent;

// Before the first event. From now on the timestamp of each SDL_KEYDOWN is for secondsSince() only.
void watchKeyboard();
double secondsSince(const SDL_KeyboardEvent& press);
// Once the queue is empty: adds the event of a lost focus, and of its return. Where SDL tells, too, they come
// twice.
void noteFocus();
