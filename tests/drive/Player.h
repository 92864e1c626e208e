// The game without a screen or sound card and in virtual time, handled the way a person does.
#pragma once

#include "Input.h"

#include <string>

class Player {
public:
    static constexpr double frameTime = 1. / 60;

    // Starts the game and goes on until its first screen has been drawn.
    Player(int seed, int width, int height);
    ~Player();
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;

    void frame();
    void moveMouse(double x, double y); // game pixels
    void saveShot(const std::string& file) const;

    Input input; // what happens arrives in the next frame
};
