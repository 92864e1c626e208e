// The root of all that the window shows: the game, and the frame counter above it.
#pragma once

#include "openfl/display/Sprite.h"

class Main final : public Sprite {
public:
    static const Class& classTable();
    Main();

    // Makes the one Main and starts the game in it.
    static void main();

    // How the game is made. A zoom of -1 fits it to the window.
    Record game;
    void setupGame(); // once
    // Reports an error that nobody caught, and ends the program.
    [[noreturn]] void onCrash(Ref<Event> event);
};
