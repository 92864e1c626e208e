#include "flixel/input/keyboard/FlxKey.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

TEST(KeyTest, VolumeGoesUpAndDownOnEveryKeyboard) {
    struct Key {
        int sign, place;
    };
    const struct {
        const char* keyboard;
        Key plus, minus;
    } cases[] = {{"US", {'=', SDL_SCANCODE_EQUALS}, {'-', SDL_SCANCODE_MINUS}},
                 {"German", {'+', SDL_SCANCODE_RIGHTBRACKET}, {'-', SDL_SCANCODE_SLASH}},
                 {"Czech", {'=', SDL_SCANCODE_MINUS}, {'-', SDL_SCANCODE_SLASH}},
                 {"French", {'=', SDL_SCANCODE_EQUALS}, {')', SDL_SCANCODE_MINUS}},
                 {"French BÉPO", {'=', SDL_SCANCODE_MINUS}, {'%', SDL_SCANCODE_EQUALS}},
                 {"Turkish", {'*', SDL_SCANCODE_MINUS}, {'-', SDL_SCANCODE_EQUALS}},
                 {"Bulgarian", {'.', SDL_SCANCODE_EQUALS}, {'-', SDL_SCANCODE_MINUS}}};
    for (const auto& [keyboard, plus, minus] : cases) {
        EXPECT_EQ(FlxKey::fromSdl(plus.sign, plus.place), FlxKey::PLUS) << keyboard;
        EXPECT_EQ(FlxKey::fromSdl(minus.sign, minus.place), FlxKey::MINUS) << keyboard;
    }
    EXPECT_EQ(FlxKey::fromSdl('.', SDL_SCANCODE_PERIOD), FlxKey::PERIOD)
        << "the usual key for the full stop stays PERIOD";
}
