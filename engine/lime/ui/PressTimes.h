// SDL stamps a key's press when it takes it from the system, which a long frame delays. The window system
// tells when it happened.
#pragma once

struct SDL_KeyboardEvent;

// Before the first event. From now on the timestamp of each SDL_KEYDOWN is for secondsSince() only.
void stampPresses();
double secondsSince(const SDL_KeyboardEvent& press);
// Once the queue is empty. Some screen locks and menus take only the keyboard, and SDL says nothing: this
// adds the event of a lost focus, and of its return. Elsewhere both come twice.
void noteFocus();
