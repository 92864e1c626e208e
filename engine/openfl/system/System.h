// The memory of the program.
#pragma once

class Class;

struct System {
    static const Class& classTable();

    // Bytes that the program really takes up.
    static double totalMemory();
    // Lets go of pictures that nobody shows.
    static void gc();
};
