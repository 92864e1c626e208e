// What the program asks of the system's memory.
#pragma once

#include <cstddef>

// The heap grows in large pages from now on: tens of thousands of objects, such as the notes of a long song,
// then come several times as fast. Called once, at the start.
void useLargePages();
// For a large block that is about to be filled: it takes far longer to get it in small pages.
void expectFilling(void* block, std::size_t size);
