// Installs a new version of the game in the working folder. If this fails, the old version is restored. If it
// is interrupted, even by a power cut, the next start completes the update or restores the old version. Any
// thread may call these functions, because they use no `Object`.
//
// Files are unpacked to "update/part". When all of them are safely on the disk, the folder is renamed to
// "update/new". The files in that folder are the ones that are still to be installed. If a file can't be
// replaced, the folder is renamed to "update/back", and the old files are restored from "backups/update".
//
// "manifest/built" has the digest of each file as it was delivered, which shows what the player has edited.
// An edited file stays if the new version hasn't changed it. Otherwise it is replaced, and the player's
// version is kept in "backups/edited". The player's other edits of the same picture or character are then
// replaced and kept, too, because they wouldn't fit the new files.
#pragma once

#include <atomic>
#include <string>

struct GameUpdate {
    // Unpacks an archive, so that install() can install it, and deletes the archive. Throws if `digest` isn't
    // the archive's SHA-256, if the archive holds no game for this system, or soon after `stop` becomes true.
    // Doesn't change the game's files, with one exception: if another running game has already unpacked an
    // update, that update is installed first.
    static void unpack(const std::string& archive, const std::string& digest, const std::atomic<bool>& stop);
    // Installs the unpacked files. Throws if this failed and the old files were restored. Returns false if
    // there was nothing to install.
    static bool install();
    // Called at startup: completes an interrupted update. Returns true if the game's program may have been
    // replaced.
    static bool resume();
    // Installs what is new in another folder, such as the output of a build. That folder isn't changed.
    // Installs nothing from it if its build is unfinished. A pending update is installed first.
    static void installFrom(const std::string& folder);
};
