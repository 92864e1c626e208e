/*
 * Installs a handler for the game's errors that passes each message on to an editor. The handler
 * remembers the last message and its time, which is how it tells a repeated error from a new one.
 */
#include "states/editors/content/showErrors.h"

#include "core/Clock.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "lime/app/Application.h"

void showErrors(std::function<void(const std::string& message)> show) {
    constexpr double pause = 0.5; // without which it is still the same trouble
    FlxG::game->onError = [show = std::move(show), last = std::string(),
                           time = -pause](const std::exception& error) mutable {
        const std::string message = std::string("Error: ") + error.what();
        const bool returns = message == last && Clock::now() - time < pause;
        last = message;
        // The time is renewed for suppressed errors, too. An error in every frame thus stays
        // silent however long it lasts, and two errors that alternate are both shown each time.
        time = Clock::now();
        if (returns) return;
        Application::traceStack(error);
        show(message);
    };
}
