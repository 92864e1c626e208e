// Finds, checks and copies pictures. A picture's frames are described in a file beside it, which has the same
// name but another extension. Each function accepts the path of the picture or of a description.
#pragma once

#include <string>

class PictureFiles {
public:
    static std::string pictureOf(const std::string& file);
    // Returns the file's path relative to the game's folder, or an empty text if the game doesn't look for
    // pictures there.
    static std::string inGame(const std::string& file);
    // Returns the key under which the game finds a picture. `path` is relative to the game's folder.
    static std::string keyOf(const std::string& path);
    // Returns why the game doesn't show this picture under its key, or an empty text if it does.
    static std::string problemOf(const std::string& path, bool isAnimated);
    // Copies the picture and its descriptions under a name that no other picture in the game has, and returns
    // the new path. If the game can't show the copy, deletes it again and throws an Error with the reason.
    static std::string copy(const std::string& file, const std::string& folder, bool isAnimated);
};
