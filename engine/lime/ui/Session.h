#pragma once

// Takes part in the desktop's log-out, which asks each program whether it agrees. The protocol is XSMP, in
// libSM. It's needed on Wayland, too, because GNOME doesn't close the windows there before the session ends.
namespace Session {
void join();
void leave();        // call this before anything that blocks the game; also called at exit
void takeMessages(); // adds the event SDL_QUIT when the player logs out
// Tells the desktop whether the game may end. Returns true if the desktop had asked. The game must then keep
// running, because another program may still cancel the log-out.
bool answer(bool mayEnd);
// `act` is called when the X server is gone. Afterwards, Xlib ends the program.
void onLostScreen(void (*act)());
}
