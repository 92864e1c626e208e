// Tells the system how the program will use memory.
#pragma once

#include <cstddef>

// Makes the first 256 MB of the heap use huge pages, so that tens of thousands of objects, such as the notes
// of a long song, are created several times faster. Call this once, at the program's start.
void useLargePages();
// Asks for huge pages for a large block that is about to be filled, because filling small pages takes far
// longer.
void useLargePagesFor(void* block, std::size_t size);
