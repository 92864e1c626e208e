// What the program asks of the system's memory.
#pragma once

// The heap grows in large pages from now on: tens of thousands of objects, such as the notes of a long song,
// then come several times as fast. Called once, at the start.
void useLargePages();
