// Takes the program from its start to the first frame.
#pragma once

#include "lime/ui/Window.h"

struct ApplicationMain {
    static const Class& classTable();
    static constexpr const char* title = "Tamblo: Sorvel Parlo";

    // Runs the whole program with its command-line arguments, and returns when it should end. Tests that need
    // only the window call create().
    static void main(std::span<const std::string_view> arguments);
    // Opens the window and prepares the game for its first frame. Call Mixer::open() first.
    static void create(const Window::Attributes& attributes);
};
