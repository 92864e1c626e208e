// How menus, editors and scripts open and leave PlayState.
#pragma once

// Loads the files of the song whose chart is loaded, and then starts the song.
void enterSong();
// Returns to the menu in which the song was chosen.
void leaveSong();
// Whether the player is testing a chart with unsaved edits, which would be lost on leaving the song.
bool holdsEdits();
// Makes the game ask before its window closes if such edits exist. Called after each change of the screen,
// because not every screen asks by itself.
void guardEdits();
