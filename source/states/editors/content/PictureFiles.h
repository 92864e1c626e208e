// Finds, checks and copies pictures with the descriptions of their frames, which lie beside them under the
// same name. Wherever a file is asked for, any of them will do.
#pragma once

#include <string>

class PictureFiles {
public:
    static std::string pictureOf(const std::string& file);
    // Its path in the game's folder; empty when the game looks for no pictures there.
    static std::string inGame(const std::string& file);
    // The key of a path in the game's folder.
    static std::string keyOf(const std::string& path);
    // Why the game doesn't show that very picture under its key; empty when it does.
    static std::string problemOf(const std::string& path, bool isAnimated);
    // Copies it under the first name that nothing in the game has, and gives the path of the new picture.
    // Throws the problem of a copy that has one, and leaves nothing of it.
    static std::string copy(const std::string& file, const std::string& folder, bool isAnimated);
};
