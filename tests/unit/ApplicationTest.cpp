#include "lime/app/Application.h"

#include "HiddenWindow.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

// Keys that are pressed while a song loads are dropped. Otherwise they would open its pause menu.
TEST(Application, DropsPressesWhileItWaits) {
    const Ref<Application> application = make<Application>();
    application->window = hiddenWindow();
    SDL_Event event;
    while (application->nextEvent(event)) {}

    const auto push = [](Uint32 type) {
        SDL_Event event{};
        event.type = type;
        SDL_PushEvent(&event);
    };
    push(SDL_KEYDOWN);
    push(SDL_KEYUP);
    EXPECT_TRUE(application->pump());
    push(SDL_QUIT);
    EXPECT_FALSE(application->pump()) << "the window is to close";

    ASSERT_TRUE(application->nextEvent(event));
    EXPECT_EQ(event.type, SDL_KEYUP) << "what was let go doesn't stay held";
    ASSERT_TRUE(application->nextEvent(event));
    EXPECT_EQ(event.type, SDL_QUIT) << "the frame still hears of it";
    EXPECT_FALSE(application->nextEvent(event));
}
