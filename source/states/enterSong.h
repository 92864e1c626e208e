// Functions with which menus, editors and scripts open and leave PlayState.
#pragma once

// Starts the song whose chart is in `CurrentSong::SONG`, after loading its pictures and sounds.
void enterSong();
// Returns to the menu in which the song was chosen.
void leaveSong();
// Whether the player is testing a chart with unsaved edits, which would be lost on leaving the song.
bool hasUnsavedEdits();
// If hasUnsavedEdits(), makes the game ask before its window closes. Called after each change of the screen,
// because not every screen asks by itself.
void guardUnsavedEdits();
