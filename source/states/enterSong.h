// The doors of the gameplay screen, for menus, editors and scripts.
#pragma once

// Goes to the song whose chart is loaded. What it needs is read on the way.
void enterSong();
// Goes back to the menu from which the songs were chosen.
void leaveSong();
// Whether the song is a chart that is being tried, with edits that no disk has: they would go with it.
bool holdsEdits();
// Then the window's cross asks first, also on a screen without a question of its own. Called on each new one.
void guardEdits();
