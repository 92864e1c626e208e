/*
 * Switches the system's pointer through SDL and remembers the name last asked for, so that asking
 * again for the same shape costs nothing.
 */
#include "openfl/ui/Mouse.h"

#include <SDL2/SDL.h>

namespace {
std::string shown = "arrow";
}

const Class& Mouse::classTable() {
    static const Class& table =
        define<Mouse>("openfl.ui.Mouse").staticProperty("cursor", &cursor, &set_cursor);
    return table;
}

const std::string& Mouse::cursor() { return shown; }

void Mouse::set_cursor(const std::string& cursor) {
    if (cursor == shown) return;
    shown = cursor;
    // Created at the first real change, when SDL must already be running, and then kept for reuse.
    static SDL_Cursor* const arrow = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_ARROW);
    static SDL_Cursor* const hand = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_HAND);
    static SDL_Cursor* const beam = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_IBEAM);
    SDL_SetCursor(cursor == "button" ? hand : cursor == "ibeam" ? beam : arrow);
}
