// Starts the program: handles its arguments, finishes updates, opens the window and creates the game.
#pragma once

#include "lime/ui/Window.h"

struct ApplicationMain {
    static const Class& classTable();
    static constexpr const char* title = "Tamblo: Sorvel Parlo";

    // Runs the program with its command-line arguments. Returns when the program should end. Tests that play
    // the game call create() instead.
    static void main(std::span<const std::string_view> arguments);
    // Opens the window and creates the game, but doesn't run it yet. Call Mixer::open() first.
    static void create(const Window::Attributes& attributes);
};
