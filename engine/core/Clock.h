// The time that passes for the game: real, or virtual when a script plays it.
#pragma once

struct Clock {
    // Seconds since the program began.
    static double now();
    static bool isVirtual();
    // From now on time stands still but for advance().
    static void makeVirtual();
    static void advance(double seconds);
};
