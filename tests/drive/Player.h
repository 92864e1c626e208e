// Plays the game as a person does, but without a screen or sound card and in virtual time.
#pragma once

#include "Input.h"

#include <string>

class Player {
public:
    static constexpr double frameTime = 1. / 60;

    // Starts the game and plays its first frame.
    Player(int seed, int width, int height);
    ~Player();
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;

    void frame();
    void moveMouse(double x, double y); // game pixels
    void saveShot(const std::string& file) const;

    Input input; // its events reach the game in the next frame
};
