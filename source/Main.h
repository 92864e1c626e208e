// The root of everything that the window shows: the game, and the FPS counter on top of it.
#pragma once

#include "openfl/display/Sprite.h"

class Main final : public Sprite {
public:
    static const Class& classTable();
    Main();

    // Creates the only `Main` object and calls its setupGame().
    static void main();

    // Settings for setupGame(), such as the game's size and first screen. A `zoom` of -1 fits the game to the
    // window.
    Record game;
    void setupGame(); // throws if the game has already been created
    // Called for an uncaught error. Saves and shows a crash report, and ends the program.
    [[noreturn]] void onCrash(Ref<Event> event);
};
