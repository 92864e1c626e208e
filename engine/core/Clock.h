// The game's clock. It shows real time, or virtual time when a test scenario plays the game.
#pragma once

struct Clock {
    // Seconds since the program began.
    static double now();
    static bool isVirtual();
    // From now on, time only passes through advance().
    static void makeVirtual();
    static void advance(double seconds);
};
