// Takes the program from its start to the first frame.
#pragma once

#include "lime/ui/Window.h"

struct ApplicationMain {
    static const Class& classTable();
    static constexpr const char* title = "Tamblo: Sorvel Parlo";

    // As players start it. Returns when the game is over.
    static void main(std::span<const std::string_view> arguments);
    // The window with the game in it, ready for its first frame. The sound must be open.
    static void create(const Window::Attributes& attributes);
};
