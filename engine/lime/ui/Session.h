#pragma once

// At a log-out, the desktop asks programs whether they agree (the protocol is XSMP, in libSM), also on
// Wayland, where GNOME closes no windows before it ends.
namespace Session {
void join();
void leave();                     // before whatever keeps the game from answering, and when all is saved
void takeMessages();              // SDL_QUIT when it wants to end
bool answer(bool mayEnd);         // whether it only asked: somebody may still call its end off
void onLostScreen(void (*act)()); // X went without a word; Xlib ends the program after `act`
}
