// Puts a new version of the game into its folder, which is the working folder. Whatever fails or is cut off,
// by a loss of power, too, leaves one whole version. It knows no objects, so any thread may call it.
//
// Unpacked files wait in "update/part". Once all are there and safe on the disk, the folder is called
// "update/new", and what lies in it is what is left to do. If a file can't be replaced, it is called
// "update/back", and what was replaced returns from "backups/update".
//
// "manifest/built" tells how each file was when it came. What only the player has changed since then stays.
// What the new version has changed, too, is replaced, and the player's goes to "backups/edited" for good. So
// does the rest that he has changed of the same character or picture, which would be in pieces.
#pragma once

#include <atomic>
#include <string>

struct GameUpdate {
    // Ends first what another game has begun. Deletes the archive when it is done. Throws, before it changes
    // anything else of the game, when the archive isn't the one with this SHA-256 or no game for this system,
    // and soon after `stop` became true.
    static void unpack(const std::string& archive, const std::string& digest, const std::atomic<bool>& stop);
    // Moves the unpacked files to their places. Throws when it had to put all back. False: nothing was left.
    static bool install();
    // For the start of the program: ends what was cut off. True when the program may be another one now.
    static bool resume();
    // Does it all with the game in another folder, which stays as it is. Nothing comes from there as long
    // as its build isn't done.
    static void installFrom(const std::string& folder);
};
