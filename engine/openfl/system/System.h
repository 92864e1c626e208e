// The memory of the program.
#pragma once

class Class;

struct System {
    static const Class& classTable();

    // Bytes of physical memory that the program uses.
    static double totalMemory();
    // Frees pictures that nothing uses any more.
    static void gc();
};
