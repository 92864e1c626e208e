#include "lime/ui/PressTimes.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>

#include <optional>

// X's message comes right before the event that SDL makes of it. Clocks count milliseconds and begin anew
// after 50 days.
static int stamp(void* /*data*/, SDL_Event* event) {
    static std::optional<Uint32> pressed; // by the clock of X
    static std::optional<Uint32> ahead;   // how far SDL's clock is ahead of it: the least that was ever seen
    if (event->type == SDL_SYSWMEVENT) {
        pressed = std::nullopt;
        const SDL_SysWMmsg& message = *event->syswm.msg;
        if (message.subsystem == SDL_SYSWM_X11 && message.msg.x11.event.type == KeyPress)
            pressed = Uint32(message.msg.x11.event.xkey.time);
        return false; // nobody else needs it
    }
    if (event->type == SDL_KEYDOWN && pressed) {
        const Uint32 difference = event->key.timestamp - *pressed;
        if (!ahead || Sint32(difference - *ahead) < 0) ahead = difference;
        event->key.timestamp = *pressed + *ahead;
    }
    return true;
}

void stampPresses() {
    SDL_SetEventFilter(stamp, nullptr);
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
}
